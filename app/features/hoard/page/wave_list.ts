/** Draws the waves of the plan, one below the other. */

import { html, render } from "lit-html";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { type HoardWave, type HoardWaveEntry, hoardWaveTotalCount } from "../shared/index.ts";
import { nameOf } from "./actors.ts";
import { canUndo, planState, saveHoardPlanToStorage, selectedHoardWave } from "./plan_state.ts";
import { aggroLabel, syncHoardEditFieldsFromSelected } from "./wave_options.ts";

const {
  hoardPlanSummary,
  hoardWaveList,
  hoardMoveUpBtn,
  hoardMoveDownBtn,
  hoardRemoveWaveBtn,
  hoardUndoBtn,
} = elementGroup({
  hoardPlanSummary: "p",
  hoardWaveList: "ul",
  hoardMoveUpBtn: "button",
  hoardMoveDownBtn: "button",
  hoardRemoveWaveBtn: "button",
  hoardUndoBtn: "button",
});

/** After whatever changes the plan. */
export function planChanged(): void {
  saveHoardPlanToStorage();
  renderHoardWaveList();
}

export function renderHoardWaveList(): void {
  syncHoardEditFieldsFromSelected(selectedHoardWave());
  const { hoardWaves: waves, hoardSelectedIndex: selected } = planState;
  setTexts(hoardPlanSummary, summaryOf(waves), "");
  hoardMoveUpBtn.disabled = selected === 0;
  hoardMoveDownBtn.disabled = selected === waves.length - 1;
  setLine(hoardRemoveWaveBtn, waves.length === 1 ? "Clear Wave" : "Remove Wave");
  hoardUndoBtn.disabled = !canUndo();
  render(
    waves.map((wave, at) => waveRow(wave, at, at === selected)),
    hoardWaveList,
  );
}

/** The others may have pushed it out of sight. */
export const showSelectedWave = (): void =>
  hoardWaveList.querySelector('[aria-current="true"]')?.scrollIntoView({ block: "nearest" });

function summaryOf(waves: readonly HoardWave[]): string[] {
  const enemies = waves.reduce((total, wave) => total + hoardWaveTotalCount(wave), 0);
  const empty = waves.filter(({ entries }) => !entries.length).length;
  return [
    `${waves.length} ${waves.length === 1 ? "wave" : "waves"}`,
    `· ${enemies} ${enemies === 1 ? "enemy" : "enemies"}`,
    ...(empty ? [`· ${empty} empty`] : []),
  ];
}

function waveRow(wave: HoardWave, at: number, isSelected: boolean) {
  const { entries } = wave;
  const size = [`${entries.length} type(s) · ${hoardWaveTotalCount(wave)} total`, aggroLabel(wave)];
  return html`<li class="hoard-wave" data-hoard-wave=${at} aria-current=${isSelected}>
    <button class="hoard-wave-head">
      <strong>${`Wave ${at + 1}`}</strong>
      ${(entries.length ? size : ["empty"]).map((text) => html`<span>${text}</span>`)}
    </button>
    ${entries.length ? html`<div class="hoard-entries">${entries.map(entryChip)}</div>` : html`<p>(pick actors)</p>`}
  </li>`;
}

const entryChip = ({ actor_id, count }: HoardWaveEntry) =>
  html`<div class="hoard-entry" data-hoard-actor=${actor_id}>
    <span title=${actor_id} data-i18n-skip>${nameOf(actor_id)}</span>
    <button data-hoard-change="fewer" title="Fewer" aria-label="Fewer">−</button>
    <b>×${count}</b>
    <button data-hoard-change="more" title="More" aria-label="More">+</button>
    <button data-hoard-change="remove" title="Remove from wave" aria-label="Remove from wave">×</button>
  </div>`;
