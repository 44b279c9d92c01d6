/** Puts the actors that the player has picked into his waves. */

import type { Told } from "../../../page/actions/answers.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import {
  addActorToHoardWave,
  HOARD_MAX_WAVE_TOTAL,
  HOARD_MAX_WAVE_TYPES,
  hoardWaveTotalCount,
  nextHoardWave,
  withinHoardLimits,
} from "../shared/index.ts";
import { countToAdd, selectedHoardActorIds, wireActorPicker } from "./actor_picker.ts";
import { selectedHoardWave, selectedWaveNumber } from "./plan_state.ts";
import { appendWave } from "./wave_controls.ts";
import { planChanged, showSelectedWave, tellAdded } from "./wave_list.ts";

const NONE_PICKED: Told = { text: "Select one or more actors from the list first.", kind: "warning" };
const WAVE_IS_FULL: Told = {
  text: `Wave limit: ${HOARD_MAX_WAVE_TOTAL} enemies and ${HOARD_MAX_WAVE_TYPES} types per wave.`,
  kind: "warning",
};

const added = (what: string, skipped: number): Told =>
  skipped
    ? { text: `${what}; ${skipped} skipped by wave limits.`, kind: "warning" }
    : { text: `${what}.`, kind: "ok" };

function addToSelectedWave(actors: readonly string[]): Told {
  if (!actors.length) return NONE_PICKED;
  const wave = selectedHoardWave();
  const before = hoardWaveTotalCount(wave);
  const count = countToAdd();
  const taken = actors.filter((actor) => addActorToHoardWave(wave, actor, count)).length;
  planChanged();
  showSelectedWave();
  // Of the last ones, the wave may have taken fewer.
  const isCut = hoardWaveTotalCount(wave) - before < taken * count;
  if (!taken || isCut) return WAVE_IS_FULL;
  const what = `Wave ${selectedWaveNumber()}: added ${taken} selected actor type(s) × ${count}`;
  return added(what, actors.length - taken);
}

function addAsNewWave(actors: readonly string[]): Told {
  if (!actors.length) return NONE_PICKED;
  const count = countToAdd();
  const entries = withinHoardLimits(actors.map((actor_id) => ({ actor_id, count })));
  appendWave({ ...nextHoardWave(selectedHoardWave()), entries });
  const what = `New wave ${selectedWaveNumber()}: ${entries.length} selected actor type(s)`;
  return added(what, actors.length - entries.length);
}

export function wireAddActors(): void {
  wireActorPicker((actor) => tellAdded(addToSelectedWave([actor])));
  onClick("#hoardApplyActorBtn", () => tellAdded(addToSelectedWave(selectedHoardActorIds())));
  onClick("#hoardAddAsNewWaveBtn", () => tellAdded(addAsNewWave(selectedHoardActorIds())));
}
