/** What the player has chosen for single tabs: a record for each kind of choice, by the tab's name. */

import { readStoredRecord, store } from "../kept/page_storage.ts";

const LAYOUT_LOCK_KEY = "zorv.panelLayout.locked.v1";
const TAB_LAYOUT_MODE_KEY = "zorv.tabLayoutMode.v1";

export type LayoutMode = "fixed" | "panels";

export const isLayoutLocked = (tab: string): boolean => readStoredRecord(LAYOUT_LOCK_KEY)[tab] === true;

export function setLayoutLocked(tab: string, locked: boolean): void {
  const { [tab]: _, ...others } = readStoredRecord(LAYOUT_LOCK_KEY);
  store(LAYOUT_LOCK_KEY, JSON.stringify(locked ? { ...others, [tab]: true } : others));
}

export const storedLayoutMode = (tab: string): LayoutMode =>
  readStoredRecord(TAB_LAYOUT_MODE_KEY)[tab] === "fixed" ? "fixed" : "panels";

export const storeLayoutMode = (tab: string, mode: LayoutMode): boolean =>
  store(TAB_LAYOUT_MODE_KEY, JSON.stringify({ ...readStoredRecord(TAB_LAYOUT_MODE_KEY), [tab]: mode }));
