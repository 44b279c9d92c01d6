/** Whether the app tour opens by itself: the player may have had enough of it, until there is a new version. */

import { elementGroup } from "../../../page/elements.ts";
import { readStored, removeStored, store } from "../../../page/kept/page_storage.ts";

/** Both hold the version in which he did not want it any more. They count when his file can't be read. */
const KEYS = ["zorv.lastSeenVersion", "zorv.tutorial.mainSeen"];

const { appVersionLine } = elementGroup({ appVersionLine: "small" });

const currentVersion = (): string => appVersionLine.textContent.trim();

function keep(isSeen: boolean): void {
  for (const key of KEYS) {
    if (isSeen) store(key, currentVersion());
    else removeStored(key);
  }
}

/** As it was saved, also by an earlier version. */
let isChosen = false;

export const isOptOutChosen = (): boolean => isChosen;

export async function loadOptOut(): Promise<void> {
  const { ok, data } = await zorv.loadWalkthroughSettings();
  if (!ok || !data) return;
  isChosen = data.dontShowAgain;
  if (!isChosen) keep(false);
  else if ([currentVersion(), ""].includes(data.appVersion)) keep(true);
}

export const isTourDue = (): boolean => KEYS.some((key) => readStored(key) !== currentVersion());

export async function saveOptOut(isOut: boolean): Promise<void> {
  isChosen = isOut;
  keep(isOut);
  await zorv.saveWalkthroughSettings({ dismissed: true, appVersion: currentVersion(), dontShowAgain: isOut });
}

/** As if the application had never been here. */
export const forgetTours = (): void => keep(false);
