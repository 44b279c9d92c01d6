/** A tour shows one thing after the other, while the page stays in use. It asks nothing of the game. */

import { html, nothing, render } from "lit-html";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { attempt } from "../../../page/attempt.ts";
import { tabState } from "../../../page/tabs.ts";
import { forgetTours, isOptOutChosen, isTourDue, loadOptOut, saveOptOut } from "./opt_out.ts";
import { applyRemoteCopy } from "./remote_copy.ts";
import { sdkNote } from "./sdk_note.ts";
import { pointAt, stopPointing } from "./spotlight.ts";
import { pageTours } from "./steps/page_tours.ts";
import type { Tour, TourStep } from "./steps/step.ts";
import { tours } from "./steps/tours.ts";

interface Place {
  tour: Tour;
  step: number;
  /** The player has chosen it in the app tour, and returns there. */
  isChosen: boolean;
}

const appTour = tours.get("main") as Tour;

let place: Place | undefined;
let notes: readonly string[] = [];

const card = document.createElement("dialog");
card.id = "walkthroughModal";
card.setAttribute("aria-labelledby", "walkthroughTitle");
document.body.append(card);

const isReady = Promise.all([
  attempt("walkthrough settings could not be read", loadOptOut, console.warn),
  applyRemoteCopy(),
]);
zorv.onDataCatalogRefreshed(applyRemoteCopy);

const stepAt = ({ tour, step }: Place): TourStep => tour.steps[step] as TourStep;

const FULL_TOURS = [
  { tour: "layout", label: "Layout editor", picture: "world" },
  { tour: "quick-menu-setup", label: "Quick Menu setup", picture: "tools" },
  { tour: "afk", label: "AFK Lobby", picture: "party" },
];

const choices = () => html`
  <div id="walkthroughChoices" class="stack" role="group" aria-label="Choose a walkthrough">
    <h3>Full walkthroughs</h3>
    <div class="tour-pictures">
      ${FULL_TOURS.map(
        ({ tour, label, picture }) =>
          html`<button data-tour=${tour}><img src="/art/${picture}.svg" alt=""><span>${label}</span></button>`,
      )}
    </div>
    <h3>Per-tab walkthroughs</h3>
    <div class="tour-tabs">${pageTours.map(({ tab, label }) => html`<button data-tour=${tab}>${label}</button>`)}</div>
  </div>`;

const links = ({ links = [] }: TourStep) => html`
  <div id="walkthroughLinks" class="row" ?hidden=${!links.length}>
    ${links.map((link) =>
      "tour" in link
        ? html`<button data-tour=${link.tour}>${link.label}</button>`
        : html`<button @click=${link.press}>${link.label}</button>`,
    )}
  </div>`;

function wayOut({ isChosen }: Place, isChooser: boolean): string {
  if (isChooser) return "I'm done";
  return isChosen ? "Back to chooser" : "Skip";
}

function draw(now: Place): void {
  const { tour, step: at } = now;
  const step = stepAt(now);
  const isChooser = step.type === "choices";
  const isLast = at === tour.steps.length - 1;
  card.classList.toggle("tour-chooser", isChooser);
  render(
    html`
      <progress max=${tour.steps.length} value=${at + 1} aria-hidden="true"></progress>
      <div class="tour-text">
        <p id="walkthroughProgress" class="small quiet" aria-live="polite">${`${tour.label} · ${at + 1} / ${tour.steps.length}`}</p>
        <h2 id="walkthroughTitle">${step.title}</h2>
        <p id="walkthroughBody">${step.body}</p>
        ${links(step)}
        <p id="walkthroughSdkNote" class="small warning" role="status" ?hidden=${!notes.length}>
          ${notes.map((text) => html`<span>${text}</span> `)}
        </p>
        ${isChooser ? choices() : nothing}
      </div>
      <label id="walkthroughDontShowRow" class="check" ?hidden=${tour !== appTour}>
        <input id="walkthroughDontShow" type="checkbox" .checked=${isOptOutChosen()} @change=${takeOptOut}>
        Don't auto-show this tour again until the next update
      </label>
      <footer class="row">
        <button id="walkthroughBackBtn" ?disabled=${at === 0} @click=${() => show({ ...now, step: at - 1 })}>Back</button>
        <button id="walkthroughNextBtn" class="primary" ?disabled=${isChooser}
          @click=${() => (isLast ? leave(now, "finished") : show({ ...now, step: at + 1 }))}>${
            isChooser ? "Pick above" : isLast ? "Finish" : "Next"
          }</button>
        <button id="walkthroughSkipBtn" class="push ${isChooser ? "" : "plain"}" @click=${() => leave(now, "skipped")}>${wayOut(now, isChooser)}</button>
      </footer>`,
    card,
  );
}

/** At once: whoever has had enough may close the window next. */
const takeOptOut = ({ target }: Event) => saveOptOut((target as HTMLInputElement).checked);

/** Those that a step has opened, and the one from which the tour was started. */
function closeMenus(): void {
  const menus = ".app-header details, .zorv-panels-menu";
  for (const menu of document.querySelectorAll<HTMLDetailsElement>(menus)) menu.open = false;
}

function show(next: Place): void {
  const focused = document.activeElement;
  place = next;
  notes = [];
  closeMenus();
  draw(next);
  if (!card.open) card.show();
  const step = stepAt(next);
  pointAt(step, card);
  // A page that opens takes the focus.
  const usual = card.querySelector<HTMLElement>("#walkthroughChoices button, #walkthroughNextBtn");
  const kept = card.contains(focused) && focused?.matches(":enabled") ? (focused as HTMLElement) : usual;
  kept?.focus({ preventScroll: true });
  if (step.sdk) void tellOfSdk(next);
}

async function tellOfSdk(asked: Place): Promise<void> {
  const found = await zorv.detectSdkMods().catch(() => undefined);
  if (place !== asked) return;
  notes = sdkNote(found);
  draw(asked);
}

const openChooser = (): void => show({ tour: appTour, step: appTour.steps.length - 1, isChosen: false });

function leave({ tour, isChosen }: Place, how: "finished" | "skipped"): void {
  if (isChosen) {
    appendActivity(`${tour.label} ${how} — back to chooser.`);
    openChooser();
    return;
  }
  place = undefined;
  stopPointing();
  closeMenus();
  card.close();
  appendActivity(`${tour === appTour ? "App walkthrough" : tour.label} ${how}.`);
  if (tour === appTour) void saveOptOut(isOptOutChosen());
}

/** What no tour has the name of leads to the choice of them all. */
export async function startTour(name: string, isChosen = false): Promise<void> {
  await isReady;
  const tour = tours.get(name);
  if (!tour) {
    if (name) appendActivity(`No walkthrough for tab "${name}" yet.`);
    openChooser();
    return;
  }
  if (isChosen) void saveOptOut(isOptOutChosen());
  appendActivity(tour.started);
  show({ tour, step: 0, isChosen });
}

/**
 * Opens by itself, unless the player has had enough of it, or has already found a way of his own. Other notices wait
 * for as long as its card is there.
 */
export async function offerAppTour(): Promise<void> {
  await isReady;
  if (isTourDue() && !tabState.activeTab) show({ tour: appTour, step: 0, isChosen: false });
}

export async function startAnew(): Promise<void> {
  await isReady;
  forgetTours();
  await startTour("main");
}
