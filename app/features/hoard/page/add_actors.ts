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

/** `what` has so many kinds of those that were picked; the last one may have come in a smaller number. */
function toldOf(what: string, actors: readonly string[], kinds: number, enemies: number): Told {
  const count = countToAdd();
  const skipped = actors.length - kinds;
  if (!enemies) return WAVE_IS_FULL;
  if (enemies < kinds * count) {
    const text = `Wave ${selectedWaveNumber()}: added ${enemies} of ${actors.length * count} enemies.`;
    return { text: `${text} ${WAVE_IS_FULL.text}`, kind: "warning" };
  }
  return skipped
    ? { text: `${what}; ${skipped} skipped by wave limits.`, kind: "warning" }
    : { text: `${what}.`, kind: "ok" };
}

function addToSelectedWave(actors: readonly string[]): Told {
  if (!actors.length) return NONE_PICKED;
  const wave = selectedHoardWave();
  const before = hoardWaveTotalCount(wave);
  const count = countToAdd();
  const kinds = actors.filter((actor) => addActorToHoardWave(wave, actor, count)).length;
  planChanged();
  showSelectedWave();
  const what = `Wave ${selectedWaveNumber()}: added ${kinds} selected actor type(s) × ${count}`;
  return toldOf(what, actors, kinds, hoardWaveTotalCount(wave) - before);
}

function addAsNewWave(actors: readonly string[]): Told {
  if (!actors.length) return NONE_PICKED;
  const count = countToAdd();
  const entries = withinHoardLimits(actors.map((actor_id) => ({ actor_id, count })));
  const wave = { ...nextHoardWave(selectedHoardWave()), entries };
  appendWave(wave);
  const what = `New wave ${selectedWaveNumber()}: ${entries.length} selected actor type(s)`;
  return toldOf(what, actors, entries.length, hoardWaveTotalCount(wave));
}

export function wireAddActors(): void {
  const add = () => tellAdded(addToSelectedWave(selectedHoardActorIds()));
  wireActorPicker(add);
  onClick("#hoardApplyActorBtn", add);
  onClick("#hoardAddAsNewWaveBtn", () => tellAdded(addAsNewWave(selectedHoardActorIds())));
}
