/** The bar that every page has: a job started on one of them stays in sight on the others. */

import { html, render } from "lit-html";
import { setLine } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import type { GameJob, StatusView } from "../game/status_views.ts";
import type { PlayerRow, ProgressView } from "./describe_progress.ts";

const bulkEls = elementGroup({
  zorvBulkPanel: "section#zorvBulkProgress",
  zorvBulkTitle: "h2",
  zorvBulkBar: "div",
  zorvBulkLabel: "p",
  zorvBulkMessage: "p",
  zorvBulkMeta: "p",
});

const IDLE: ProgressView = {
  title: "Bulk Progress",
  percent: 0,
  label: "Idle",
  message: "No bulk job active.",
  kind: "",
  meta: "",
};

/** What players wait for most comes first. */
let jobs: readonly GameJob[] = [];
let drawn = "";

export function showProgressOf(gameJobs: readonly GameJob[]): void {
  jobs = gameJobs;
}

const page = globalThis.document?.querySelector(".tab-shell");

/** Without the bar, the page has more room: one that is scrolled to its end would slide down under the pointer. */
function holdsPage(): boolean {
  // Beside the page, it has a place of its own.
  if (!page?.scrollTop || !bulkEls.zorvBulkPanel.offsetParent) return false;
  const below = page.scrollHeight - page.clientHeight - page.scrollTop;
  return below < bulkEls.zorvBulkPanel.offsetHeight;
}

/** One job at a time; after each status, and whenever a feature knows more. */
export function renderSharedBulkProgress(): void {
  const { zorvBulkPanel, zorvBulkTitle, zorvBulkBar, zorvBulkLabel, zorvBulkMessage, zorvBulkMeta } = bulkEls;
  const view = jobs.map((job) => job.progress?.()).find((progress) => progress != null) ?? IDLE;
  const next = JSON.stringify(view);
  if (next === drawn) return;
  const leavesRoom = view === IDLE && holdsPage();
  zorvBulkPanel.style.visibility = leavesRoom ? "hidden" : "";
  if (leavesRoom) {
    drawn = "";
    // That goes once the player has moved the page himself.
    page?.addEventListener("scroll", renderSharedBulkProgress, { once: true });
    return;
  }
  drawn = next;

  zorvBulkPanel.hidden = view === IDLE;
  setLine(zorvBulkTitle, view.title);
  // A reader would say each step of a long job. It says that one began, and what goes wrong.
  zorvBulkMessage.ariaLive = view.kind === "bad" ? "polite" : "off";
  setLine(zorvBulkMessage, view.message, view.kind);
  setLine(zorvBulkLabel, view.label);
  setLine(zorvBulkMeta, view.meta);
  zorvBulkBar.style.width = `${view.percent}%`;
  zorvBulkBar.parentElement?.setAttribute("aria-valuenow", `${view.percent}`);
  zorvBulkBar.parentElement?.setAttribute("aria-valuetext", view.label);
  render(
    html`<ul id="serialDeliveryPlayers" aria-live="off">${view.players?.map(playerRow)}</ul>`,
    zorvBulkPanel,
  );
}

const playerRow = ({ name, text, kind, sent, total }: PlayerRow) =>
  html`<li>
    <span class="line ${kind}"><span class="name" data-i18n-skip>${name}</span>: ${text}</span>
    <progress max=${total} value=${sent} aria-label="${name} delivery"></progress>
  </li>`;

/** Goes last: the jobs hear of the status before. */
export const bulkProgress: StatusView = {
  name: "bulkProgress",
  show: renderSharedBulkProgress,
  clear: renderSharedBulkProgress,
};
