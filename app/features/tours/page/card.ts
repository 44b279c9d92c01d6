/** The card that stands beside what a step is about. */

import { html, nothing, render } from "lit-html";
import type { SdkModsReply } from "../../game_files/shared/index.ts";
import { pageTours } from "./steps/page_tours.ts";
import type { Tour, TourStep } from "./steps/step.ts";
import { tours } from "./steps/tours.ts";

interface CardContent {
  tour: Tour;
  step: number;
  /** How the game is, on steps that say so. */
  notes: readonly string[];
  /** What the last button is called. */
  wayOut: string;
  /** Of the tour that opens by itself: whether the player has had enough of that. */
  isOptedOut?: boolean;
}

interface CardActions {
  go(step: number): void;
  leave(how: "finished" | "skipped"): void;
  optOut(isOut: boolean): unknown;
}

export const card = document.createElement("dialog");
card.id = "walkthroughModal";
// For steps on which it has nothing to press.
card.tabIndex = -1;
card.setAttribute("aria-labelledby", "walkthroughTitle");
document.body.append(card);

const PICTURES = { layout: "world", "quick-menu-setup": "tools", afk: "party" };

const choices = () => html`
  <div id="walkthroughChoices" class="stack" role="group" aria-label="Choose a walkthrough">
    <h3>Full walkthroughs</h3>
    <div class="tour-pictures">
      ${Object.entries(PICTURES).map(
        ([tour, picture]) =>
          html`<button data-tour=${tour}><img src="/art/${picture}.svg" alt=""><span>${tours.get(tour)?.label}</span></button>`,
      )}
    </div>
    <h3>Per-tab walkthroughs</h3>
    <div class="tour-tabs">${pageTours.map(({ tab, label }) => html`<button data-tour=${tab}>${label}</button>`)}</div>
  </div>`;

const links = ({ links = [] }: TourStep) => html`
  <div id="walkthroughLinks" class="row" ?hidden=${!links.length}>
    ${links.map(({ label, press }) => html`<button @click=${press}>${label}</button>`)}
  </div>`;

export function drawCard(content: CardContent, { go, leave, optOut }: CardActions): void {
  const { tour, step: at, notes, wayOut, isOptedOut } = content;
  const step = tour.steps[at] as TourStep;
  const isChooser = step.type === "choices";
  const isLast = at === tour.steps.length - 1;
  const next = isChooser
    ? html`<button id="walkthroughNextBtn" disabled>Pick above</button>`
    : html`
      <button id="walkthroughNextBtn" class="primary" @click=${() => (isLast ? leave("finished") : go(at + 1))}>
        ${isLast ? "Finish" : "Next"}
      </button>`;
  card.classList.toggle("tour-chooser", isChooser);
  render(
    html`
      <progress max=${tour.steps.length} value=${at + 1} aria-hidden="true"></progress>
      <div class="tour-text">
        <p id="walkthroughProgress" class="small quiet" aria-live="polite">${`${tour.label} · ${at + 1} / ${tour.steps.length}`}</p>
        <h2 id="walkthroughTitle">${step.title}</h2>
        <div id="walkthroughBody">${step.body.split("\n\n").map((text) => html`<p>${text}</p>`)}</div>
        ${links(step)}
        <p id="walkthroughSdkNote" class="small warning" role="status" ?hidden=${!notes.length}>
          ${notes.map((text) => html`<span>${text}</span> `)}
        </p>
        ${isChooser ? choices() : nothing}
      </div>
      <label id="walkthroughDontShowRow" class="check" ?hidden=${isOptedOut === undefined}>
        <input id="walkthroughDontShow" type="checkbox" .checked=${isOptedOut === true}
          @change=${({ target }: Event) => optOut((target as HTMLInputElement).checked)}>
        Don't auto-show this tour again until the next update
      </label>
      <footer class="row">
        <button id="walkthroughBackBtn" ?disabled=${at === 0} @click=${() => go(at - 1)}>Back</button>
        ${next}
        <button id="walkthroughSkipBtn" class="push ${isChooser ? "" : "plain"}" @click=${() => leave("skipped")}>${wayOut}</button>
      </footer>`,
    card,
  );
}

const MANAGER = "oak2-mod-manager v0.3";

function findings(found: SdkModsReply | undefined): string {
  if (!found) return "Open Updates if you still need to install SDK tools.";
  if (!found.ok) {
    return `Could not verify your SDK install yet — open Updates and install ${MANAGER} if needed.`;
  }
  if (!found.oak2Present && !found.hasOak2 && !found.sdkPresent) {
    return "oak2-mod-manager was not detected. Use Updates → Install SDK Manager (or open the install guide).";
  }
  return found.zorvInstalled || found.hasZorv
    ? "SDK mod detected."
    : "ZORV .sdkmod is not installed yet — use Updates → Install / Update SDK Mod.";
}

/** Whether the game is ready for the application, in the texts that say it together. */
export const sdkNote = (found: SdkModsReply | undefined): string[] => [
  `Required: ${MANAGER}.`,
  findings(found),
];
