/** What opens by itself, such as news of an update, and when the player has a moment for it. */

import { stateSlice } from "../state.ts";
import { onTabShown } from "../tabs.ts";
import { createNoticeQueue, type NoticeKind } from "./notice_queue.ts";

/** Whoever has done nothing for so long is not about to click where the notice will be. */
const MOMENT_MS = 1500;
const LOOK_MS = 250;

const USES = ["pointerdown", "pointerup", "keydown", "wheel", "input"] as const;

let lastUse = Number.NEGATIVE_INFINITY;

/** In a frame, the player works where we can't see it. */
const WRITING = "textarea, select, iframe, input:not([type=checkbox], [type=radio], [type=range])";

const isWriting = (): boolean => document.hasFocus() && !!document.activeElement?.matches(WRITING);

let hasLeft = false;

/** Where a tour has led the player, he has nothing in mind yet. */
export function noteLed(): void {
  hasLeft = false;
}

/** Whoever has left Home by himself has something in mind, which no mere recommendation is to interrupt. */
const hasTask = (): boolean =>
  hasLeft && !!document.querySelector(".zorv-workspace .tab-shell:not(.at-home)");

const KEPT = "zorv.noticesShown";

/** Of the page that this one replaces in the window, if it does. */
const shownBefore = globalThis.sessionStorage?.getItem(KEPT);
globalThis.sessionStorage?.removeItem(KEPT);

/** Whoever only changes the layout has been greeted. */
export const isSameVisit = !!shownBefore;

const { noticesShown } = stateSlice({ noticesShown: JSON.parse(shownBefore ?? "[]") as NoticeKind[] });

/** The next page goes on with this visit: what has opened by itself does not do so again. */
export const continueVisit = (): void => sessionStorage.setItem(KEPT, JSON.stringify(noticesShown));

/** What the player does or reads: a dialog, a menu, or a card that he has taken a closer look at. */
const IN_FRONT =
  "dialog[open], :is(.header-main-actions > details, .menu)[open], [popover=manual]:popover-open";

const queue = createNoticeQueue({
  shown: noticesShown,
  isBusy: (kind) =>
    performance.now() - lastUse < MOMENT_MS ||
    isWriting() ||
    document.querySelector(IN_FRONT) !== null ||
    (kind === "phone" && hasTask()),
  pause: () => new Promise((resolve) => setTimeout(resolve, LOOK_MS)),
});

export const offerNotice = queue.offer;
export const holdNotices = queue.hold;

/** For what was asked for: it would open beneath a notice. That one comes back once there is room again. */
export function putNoticeOff(): void {
  if (queue.putOff()) document.querySelector<HTMLDialogElement>("dialog:modal")?.close();
}

export function wireNotices(): void {
  const note = () => {
    lastUse = performance.now();
  };
  for (const use of USES) window.addEventListener(use, note, { capture: true, passive: true });
  onTabShown(() => {
    hasLeft = true;
  });
}
