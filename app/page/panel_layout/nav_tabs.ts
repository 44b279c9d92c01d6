/** Which tabs the bar shows, and in what order. */

import { isRecord } from "../../shared/plain_data.ts";
import { readStored, readStoredJson, removeStored, store } from "../kept/page_storage.ts";

const NAV_TABS_KEY = "zorv.navTabs.v2";
const EARLIER_NAV_TABS_KEY = "zorv.navTabs.v1";
const UNLOCKED_KEY = "zorv.navTabs.wipUnlocked.v4";
const EARLIER_UNLOCKED_KEYS = [1, 2, 3].map((version) => `zorv.navTabs.wipUnlocked.v${version}`);

export interface NavTabsState {
  order: readonly string[];
  hidden: readonly string[];
}

const DEFAULT_HIDDEN_NAV_TABS = ["activity", "mobile-gateway", "report", "updates"];
/** Still in the making: hidden until the player asks for them. */
const WIP_NAV_TABS: readonly string[] = ["combat-vehicle"];
/** Whatever else is hidden, this one is there. */
const ALWAYS_SHOWN = "boosting";

export const isWipNavTab = (tab: string): boolean => WIP_NAV_TABS.includes(tab);

function readList(text: unknown): string[] {
  return Array.isArray(text) ? text.filter((entry) => typeof entry === "string") : [];
}

const unlockedTabs = (): string[] => readList(readStoredJson(UNLOCKED_KEY)).filter(isWipNavTab);

function unlock(tab: string, isUnlocked: boolean): void {
  const others = unlockedTabs().filter((other) => other !== tab);
  store(UNLOCKED_KEY, JSON.stringify(isUnlocked ? [...others, tab] : others));
  for (const key of EARLIER_UNLOCKED_KEYS) removeStored(key);
}

/** Only the unlock list has a say about tabs in the making. */
function enforceWipNavHidden({ order, hidden }: NavTabsState): NavTabsState {
  const unlocked = unlockedTabs();
  const locked = WIP_NAV_TABS.filter((tab) => order.includes(tab) && !unlocked.includes(tab));
  return { order, hidden: [...hidden.filter((tab) => !isWipNavTab(tab)), ...locked] };
}

/** What the player has chosen, for the tabs that there are now. */
export function loadNavTabsState(known: readonly string[]): NavTabsState {
  const isStored = !!readStored(NAV_TABS_KEY);
  const state = readStoredJson(isStored ? NAV_TABS_KEY : EARLIER_NAV_TABS_KEY);
  if (!isRecord(state)) {
    return enforceWipNavHidden({ order: known, hidden: DEFAULT_HIDDEN_NAV_TABS });
  }
  const order = readList(state.order).filter((tab) => known.includes(tab));
  const hidden = readList(state.hidden).filter((tab) => tab !== ALWAYS_SHOWN && known.includes(tab));
  return enforceWipNavHidden({
    order: [...new Set([...order, ...known])],
    hidden: [...new Set([...hidden, ...(isStored ? [] : DEFAULT_HIDDEN_NAV_TABS)])],
  });
}

export function saveNavTabsState(state: NavTabsState): void {
  store(NAV_TABS_KEY, JSON.stringify(state));
}

/** To where the other one was: behind it when it comes from before, and before it when it comes from behind. */
export function dropNavTab(state: NavTabsState, tab: string, target: string): NavTabsState {
  const at = state.order.indexOf(target);
  if (tab === target || at < 0 || !state.order.includes(tab)) return state;
  return { ...state, order: state.order.filter((other) => other !== tab).toSpliced(at, 0, tab) };
}

/** Those that the player may move in the View menu. */
export const listedNavTabs = ({ order }: NavTabsState): readonly string[] =>
  order.filter((tab) => !isWipNavTab(tab));

/** Past its next neighbour in the list: past one that is not in it, nothing would seem to happen. */
export function moveNavTab(state: NavTabsState, tab: string, direction: 1 | -1): NavTabsState {
  const listed = listedNavTabs(state);
  const at = listed.indexOf(tab);
  const neighbour = at < 0 ? undefined : listed[at + direction];
  return neighbour ? dropNavTab(state, tab, neighbour) : state;
}

/** Refused, it gives the same state: one tab always stays, and the first one is always there. */
export function setNavTabHidden(state: NavTabsState, tab: string, isHidden: boolean): NavTabsState {
  const others = state.hidden.filter((other) => other !== tab);
  const hidden = isHidden ? [...others, tab] : others;
  if ((isHidden && tab === ALWAYS_SHOWN) || state.order.every((other) => hidden.includes(other)))
    return state;
  if (isWipNavTab(tab)) unlock(tab, !isHidden);
  return { ...state, hidden };
}
