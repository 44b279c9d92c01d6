/** The bar above all tabs: a job started on one of them stays in sight on the others. */

import { html, render } from "lit-html";
import type { BulkJobProgress, SerialDeliveryProgress } from "../../shared/bridge.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { bridgeState } from "../bridge_state.ts";
import { elementGroup } from "../elements.ts";
import { setLine } from "../lines.ts";
import { serialDeliveryFingerprint } from "../poll_coordinator.ts";
import { stateSlice } from "../state.ts";
import type { StatusView, WatchedJob } from "../status_views.ts";
import {
  type BulkProgress,
  bulkJobVisible,
  describeBulkProgress,
  IDLE,
  type PlayerRow,
  serialDeliveryMessage,
} from "./describe_progress.ts";

const bulkEls = elementGroup({
  zorvBulkPanel: "section#zorvBulkProgress",
  zorvBulkTitle: "h2",
  zorvBulkBar: "div",
  zorvBulkLabel: "p",
  zorvBulkMessage: "p",
  zorvBulkMeta: "p",
  // The same elements, as the delivery of items names them.
  serialDeliveryPanel: "section#zorvBulkProgress",
  serialDeliveryBar: "div#zorvBulkBar",
  serialDeliveryLabel: "p#zorvBulkLabel",
  serialDeliveryMessage: "p#zorvBulkMessage",
  serialDeliveryMeta: "p#zorvBulkMeta",
});

/** The end of a delivery stays in sight until the player has seen it. */
const END_SEEN_MS = 5000;

export const bulkProgressState = stateSlice({
  /** What the game last said of each job. */
  bulkProgress: { serial: {}, challenge: {}, itempool: {} } as BulkProgress,
  /** The last one in the activity log. */
  serialDeliveryLastMessage: "",
});

/** As the game would tell it in the last moment: it says nothing of a delivery that has ended well. */
const endOf = (progress: SerialDeliveryProgress): SerialDeliveryProgress => ({
  ...progress,
  active: true,
  ...(!progress.last_error && { complete: true, percent: 100, label: "" }),
  next_delay_seconds: 0,
  wait_remaining: 0,
});

let endTimer: number | undefined;

export function updateSerialDeliveryProgress(progress?: SerialDeliveryProgress | null): void {
  const wasRunning = bulkJobVisible(bulkProgressState.bulkProgress.serial);
  const hasEnded = wasRunning && progress?.active === false;
  clearTimeout(endTimer);
  keep("serial", hasEnded ? endOf(progress) : progress);
  if (hasEnded) endTimer = window.setTimeout(() => keep("serial", progress), END_SEEN_MS);
  const message = serialDeliveryMessage(progress);
  if (!message || message === bulkProgressState.serialDeliveryLastMessage) return;
  bulkProgressState.serialDeliveryLastMessage = message;
  appendActivity(`SDK serial delivery: ${message}`);
}

export const updateChallengeBulkProgress = (progress?: BulkJobProgress | null): void =>
  keep("challenge", progress);

export const updateItempoolBulkProgress = (progress?: BulkJobProgress | null): void =>
  keep("itempool", progress);

function keep<Job extends keyof BulkProgress>(job: Job, progress?: BulkProgress[Job] | null): void {
  bulkProgressState.bulkProgress[job] = recordOf(progress) as BulkProgress[Job];
  renderSharedBulkProgress();
}

let drawn = "";

export function renderSharedBulkProgress(): void {
  const { zorvBulkPanel, zorvBulkTitle, zorvBulkBar, zorvBulkLabel, zorvBulkMessage, zorvBulkMeta } = bulkEls;
  if (!zorvBulkPanel) return;
  const view = describeBulkProgress(bulkProgressState.bulkProgress);
  const next = JSON.stringify(view);
  if (next === drawn) return;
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

export const bulkProgressViews: readonly StatusView[] = [
  {
    name: "serialDelivery",
    part: ({ serial_delivery }) => [
      serialDeliveryFingerprint(serial_delivery),
      serialDeliveryMessage(serial_delivery),
    ],
    show: ({ serial_delivery }) => updateSerialDeliveryProgress(serial_delivery),
    clear: () => updateSerialDeliveryProgress(),
  },
  // A status without these says nothing new of them; their panels report on them too.
  {
    name: "challengeBulk",
    show: ({ challenge_bulk }) => challenge_bulk !== undefined && updateChallengeBulkProgress(challenge_bulk),
    clear: () => updateChallengeBulkProgress(),
  },
  {
    name: "itempoolBulk",
    show: ({ itempool_bulk }) => itempool_bulk !== undefined && updateItempoolBulkProgress(itempool_bulk),
    clear: () => updateItempoolBulkProgress(),
  },
];

export const watchedBulkJobs: readonly WatchedJob[] = [
  { isActive: () => bridgeState.serialDeliveryWatch },
  { isActive: () => bulkJobVisible(bulkProgressState.bulkProgress.itempool) },
];
