/** What the player does with the waves of his plan. */

import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import {
  bumpHoardEntryCount,
  defaultHoardWave,
  type HoardWave,
  nextHoardWave,
  removeActorFromHoardWave,
} from "../shared/index.ts";
import {
  planState,
  selectedHoardWave,
  selectedWaveNumber,
  selectWave,
  setWaves,
  undoLastChange,
} from "./plan_state.ts";
import { planChanged, showSelectedWave } from "./wave_list.ts";
import { applyOptions } from "./wave_options.ts";

const { hoardOptionsStatus, hoardWaveOptions } = elementGroup({
  hoardOptionsStatus: "p",
  hoardWaveOptions: "div",
});

export function appendWave(wave = nextHoardWave(selectedHoardWave())): void {
  const { hoardWaves: waves } = planState;
  setWaves([...waves, wave], waves.length);
  planChanged();
  showSelectedWave();
}

/** The last one is emptied instead. */
function removeWave(): void {
  const { hoardWaves: waves, hoardSelectedIndex: at } = planState;
  setWaves(waves.length === 1 ? [defaultHoardWave()] : waves.toSpliced(at, 1), at);
}

function moveWave(by: 1 | -1): void {
  const { hoardWaves: waves, hoardSelectedIndex: at } = planState;
  const [wave, neighbour] = [waves[at], waves[at + by]];
  if (wave && neighbour) setWaves(waves.with(at, neighbour).with(at + by, wave), at + by);
}

/** What the buttons in a wave do with it, or with one kind of its enemies. */
const changes: Record<string, (wave: HoardWave, actor: string) => void> = {
  earlier: () => moveWave(-1),
  later: () => moveWave(1),
  removeWave,
  more: (wave, actor) => bumpHoardEntryCount(wave, actor, 1),
  fewer(wave, actor) {
    const isLast = wave.entries.some(({ actor_id, count }) => actor_id === actor && count <= 1);
    if (isLast) removeActorFromHoardWave(wave, actor);
    else bumpHoardEntryCount(wave, actor, -1);
  },
  remove: removeActorFromHoardWave,
};

/** Whatever of a wave is clicked, the wave is the one to work on from then. */
function clickWave(row: HTMLElement, { target }: MouseEvent): void {
  selectWave(Number(row.dataset.hoardWave));
  const control = target instanceof Element && target.closest<HTMLElement>("[data-hoard-change]");
  if (control) {
    const actor = control.closest<HTMLElement>("[data-hoard-actor]")?.dataset.hoardActor ?? "";
    changes[control.dataset.hoardChange ?? ""]?.(selectedHoardWave(), actor);
  }
  planChanged();
  showSelectedWave();
}

export function wireWaveControls(): void {
  onClick("[data-hoard-wave]", clickWave);
  onClick("#hoardAddWaveBtn", () => appendWave());
  const apply = () => {
    applyOptions(selectedHoardWave());
    planChanged();
    setLine(hoardOptionsStatus, `Wave ${selectedWaveNumber()} options updated.`, "ok");
  };
  // Whoever forgets the button would fight other enemies than he has set up.
  hoardWaveOptions.addEventListener("change", apply);
  onClick("#hoardApplyOptionsBtn", apply);
  onClick("#hoardUndoBtn", () => {
    undoLastChange();
    planChanged();
    showSelectedWave();
  });
}
