/** The guests of the lobby: who is there, who waits, and what those before them have got. */

import { html, nothing, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { ME, partyState, playerLabel } from "../../party/page/index.ts";
import {
  type Guest,
  guestsOf,
  historyOf,
  modeLine,
  type PastGuest,
  pilotLine,
  waitingNames,
} from "./describe_lobby.ts";
import type { Loose } from "./fields.ts";

const els = elementGroup({
  afkMode: "p",
  afkGuestProgress: "ul",
  afkQueue: "p",
  afkJoinCounts: "p",
  afkHistorySummary: "span",
  afkLog: "ul",
});

const data = (text: string) => html`<span data-i18n-skip>${text}</span>`;

/** The player may have tried it on himself. */
const called = (name: string) => (playerLabel({ name }, partyState) === ME ? ME : data(name));

function guestRow({ name, step, total, sent, problem }: Guest) {
  const settling = sent >= total ? "Waiting for settlement / next step. Guest saves are not verified." : "";
  return html`<li>
    <h3>${called(name)}</h3>
    <p>${step ? data(step) : "Preparing"}</p>
    ${
      total
        ? html`<span><b data-i18n-skip>${grouped(sent)}/${grouped(total)}</b> <span class="quiet">item additions submitted</span></span>
          <progress max=${total} .value=${Math.min(sent, total)} aria-label=${`${name}: item additions submitted`}></progress>
          <p class="quiet">${problem ? data(problem) : settling || "Guest saves are not verified."}</p>`
        : nothing
    }
  </li>`;
}

export function drawGuests(lobby: Loose): void {
  const guests = guestsOf(lobby);
  const waiting = waitingNames(lobby);
  const pilot = pilotLine(lobby);
  render([html`<span>${modeLine(lobby)}</span>`, pilot && html` <span>${pilot}</span>`], els.afkMode);
  const nobody = waiting.length
    ? "It begins as soon as a guest's character has loaded."
    : "Whoever joins gets everything automatically.";
  const noGuest = lobby.enabled === true ? html`<li class="quiet">${nobody}</li>` : nothing;
  render(guests.length ? guests.map(guestRow) : noGuest, els.afkGuestProgress);
  render(
    waiting.length
      ? html`<span class="quiet">Waiting:</span> ${data(waiting.join(", "))}`
      : html`<span class="quiet">No guests waiting.</span>`,
    els.afkQueue,
  );
}

export function drawJoins(lobby: Loose | null): void {
  const { session_joins, lifetime_joins, counter_error } = lobby ?? {};
  const [session, lifetime] = [numberOf(session_joins), numberOf(lifetime_joins)];
  const problem = textOf(counter_error);
  render(
    session === undefined
      ? lobby && html`<span>Join counters require the updated SDK mod.</span>`
      : html`<span>Guest joins:</span> <b>${grouped(session)}</b> <span>this session ·</span>
          <b>${lifetime === undefined ? "unavailable" : grouped(lifetime)}</b> <span>lifetime</span>
          ${problem && html`<span class="warning">Lifetime count could not be saved: ${data(problem)}</span>`}`,
    els.afkJoinCounts,
  );
}

function pastRow({ name, message, reportPath, reportError, results, verdict }: PastGuest) {
  return html`<li>
    <b>${called(name)}</b>
    ${verdict && html`<span class=${verdict === "OK" ? "ok" : "warning"}>${verdict}</span>`}
    <div>
      ${data(message)}
      <ul class="quiet">
        ${results.map(
          ({ step, verdict, message }) => html`<li class=${verdict === "NEEDS REVIEW" ? "warning" : ""}>
            ${data(`${step}:`)} ${verdict === "OK" ? nothing : html`<span>${verdict}</span>`} ${data(message)}
          </li>`,
        )}
      </ul>
      ${reportPath && html`<p class="quiet"><span>Saved report:</span> ${data(reportPath)}</p>`}
      ${reportError && html`<p class="warning">${data(reportError)}</p>`}
    </div>
  </li>`;
}

export function drawHistory(lobby: Loose | null): void {
  const history = historyOf(lobby ?? {});
  const counted = (meant: PastGuest["verdict"]) => history.filter(({ verdict }) => verdict === meant).length;
  const review = counted("NEEDS REVIEW");
  render(
    history.length
      ? [
          html`<span>${`${grouped(counted("OK"))} OK`}</span>`,
          review ? html` · <span class="warning">${`${grouped(review)} needs review`}</span>` : nothing,
        ]
      : html`<span>${lobby ? "Each join gets one full run. Rejoining gets another run." : "Waiting for lobby history."}</span>`,
    els.afkHistorySummary,
  );
  render(history.map(pastRow), els.afkLog);
}
