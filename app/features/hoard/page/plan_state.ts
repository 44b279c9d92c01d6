/** The plan that the player is working on. The page keeps it, so that it outlives a restart. */

import { readStored, readStoredRecord, store } from "../../../page/kept/page_storage.ts";
import { stateSlice } from "../../../page/state.ts";
import {
  ARENA_HERE,
  defaultHoardWave,
  type HoardPlan,
  type HoardPoint,
  type HoardWave,
  readHoardPlan,
} from "../shared/index.ts";

const HOARD_PLAN_KEY = "zorv.hoardBuilder.plan.v2";
const HOARD_PLAN_KEY_LEGACY = "zorv.hoardBuilder.plan.v1";

export const planState = stateSlice({
  /** There is always one at least. */
  hoardWaves: [defaultHoardWave()],
  hoardSelectedIndex: 0,
  hoardArena: ARENA_HERE,
  hoardHarvestedPoints: [] as HoardPoint[],
});

/** The wave that the player is working on. */
export const selectedHoardWave = (): HoardWave =>
  planState.hoardWaves[planState.hoardSelectedIndex] ?? defaultHoardWave();

export const selectedWaveNumber = (): number => planState.hoardSelectedIndex + 1;

export const currentPlan = (): HoardPlan => ({
  waves: planState.hoardWaves,
  arena_station: planState.hoardArena,
  harvested_points: planState.hoardHarvestedPoints,
});

export function setWaves(waves: readonly HoardWave[], selected: number): void {
  planState.hoardWaves = waves.length ? [...waves] : [defaultHoardWave()];
  planState.hoardSelectedIndex = Math.max(0, Math.min(selected, waves.length - 1));
}

export function loadHoardPlanFromStorage(): void {
  const key = readStored(HOARD_PLAN_KEY) ? HOARD_PLAN_KEY : HOARD_PLAN_KEY_LEGACY;
  const plan = readHoardPlan(readStoredRecord(key));
  setWaves(plan.waves, plan.selected_index);
  planState.hoardArena = plan.arena_station;
  planState.hoardHarvestedPoints = plan.harvested_points;
  shown = { waves: JSON.stringify(plan.waves), selected: plan.selected_index };
}

export function saveHoardPlanToStorage(): void {
  const { waves, arena_station, harvested_points } = currentPlan();
  const selected_index = planState.hoardSelectedIndex;
  const plan = { version: 2, selected_index, waves, arena_station, harvested_points };
  store(HOARD_PLAN_KEY, JSON.stringify(plan));
  remember({ waves: JSON.stringify(waves), selected: selected_index });
}

interface Shown {
  waves: string;
  /** The one that the player was working on. */
  selected: number;
  /** Gives back what else the change after it has taken. */
  giveBack?: () => void;
}

/** As it was before each change of the waves, the last one at the end. */
const earlier: Shown[] = [];
const MOST_EARLIER = 50;
let shown: Shown = { waves: "", selected: 0 };

function remember(now: Shown): void {
  if (now.waves !== shown.waves) {
    earlier.push(shown);
    earlier.splice(0, earlier.length - MOST_EARLIER);
  }
  shown = now;
}

/** Whoever takes back what he then does in it is still there. */
export function selectWave(at: number): void {
  planState.hoardSelectedIndex = at;
  shown.selected = at;
}

/** For what the next change brings besides its waves. */
export function whenTakenBack(giveBack: () => void): void {
  shown.giveBack = giveBack;
}

export const canUndo = (): boolean => earlier.length > 0;

/** Takes back the last change of the waves. */
export function undoLastChange(): void {
  const before = earlier.pop();
  if (!before) return;
  shown = before;
  setWaves(JSON.parse(before.waves), before.selected);
  before.giveBack?.();
}
