/** Draws the plan: what it comes to, and its waves, one below the other. */

import { html, nothing, render } from "lit-html";
import { reviewAnswers, type Told } from "../../../page/actions/answers.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { type HoardWave, type HoardWaveEntry, hoardWaveTotalCount } from "../shared/index.ts";
import { actorName } from "./actors.ts";
import {
  canUndo,
  planState,
  saveHoardPlanToStorage,
  selectedHoardWave,
  selectedWaveNumber,
} from "./plan_state.ts";
import { currentWave, runState } from "./run_state.ts";
import { aggroLabel, syncHoardEditFieldsFromSelected } from "./wave_options.ts";

const { hoardRun, hoardPlanSummary, hoardStatusLine, hoardAddStatus, hoardWaveList, hoardUndoBtn } =
  elementGroup({
    hoardRun: "section",
    hoardPlanSummary: "span",
    hoardStatusLine: "p",
    hoardAddStatus: "p",
    hoardWaveList: "ul",
    hoardUndoBtn: "button",
  });

/** After whatever changes the plan. */
export function planChanged(): void {
  saveHoardPlanToStorage();
  renderHoardWaveList();
  reviewAnswers();
}

export function renderHoardWaveList(): void {
  syncHoardEditFieldsFromSelected(selectedHoardWave());
  setLine(hoardAddStatus, `What you add goes into wave ${selectedWaveNumber()}`);
  hoardUndoBtn.disabled = !canUndo();
  drawRun();
}

/** Stands until the plan changes again. */
export const tellAdded = ({ text, kind }: Told): void => setLine(hoardAddStatus, text, kind);

/** The waves, and the one among them that is fought now. */
export function drawRun(): void {
  const { hoardWaves: waves, hoardSelectedIndex: selected } = planState;
  const { hoardRunning, hoardMessage } = runState;
  const now = currentWave();
  setTexts(hoardPlanSummary, now ? [now.title] : summaryOf(waves), "");
  setLine(hoardStatusLine, now?.rest ?? (hoardMessage || "Idle"));
  hoardRun.classList.toggle("good", hoardRunning);
  render(
    waves.map((wave, at) => waveRow(wave, at, at === selected, now?.number === at + 1 ? now.rest : "")),
    hoardWaveList,
  );
}

/** The others may have pushed it out of sight. */
export const showSelectedWave = (): void =>
  hoardWaveList.querySelector('[aria-current="true"]')?.scrollIntoView({ block: "nearest" });

const enemiesIn = (count: number) => html`<span>${`${count} ${count === 1 ? "enemy" : "enemies"}`}</span>`;

function summaryOf(waves: readonly HoardWave[]): string[] {
  const enemies = waves.reduce((total, wave) => total + hoardWaveTotalCount(wave), 0);
  const empty = waves.filter(({ entries }) => !entries.length).length;
  return [
    `${waves.length} ${waves.length === 1 ? "wave" : "waves"}`,
    `· ${enemies} ${enemies === 1 ? "enemy" : "enemies"}`,
    ...(empty ? [`· ${empty} empty`] : []),
  ];
}

/** `left` says how it goes, of the one that is fought now. */
function waveRow(wave: HoardWave, at: number, isSelected: boolean, left: string) {
  const { entries } = wave;
  const about = html`${enemiesIn(hoardWaveTotalCount(wave))} · <span>${aggroLabel(wave.aggro)}</span>`;
  return html`<li class="hoard-wave ${left && "now"}" data-hoard-wave=${at} aria-current=${isSelected}>
    <button class="hoard-number" aria-label=${`Wave ${at + 1}`}>${at + 1}</button>
    <p class="small quiet cut">${left ? html`<span>${left}</span>` : about}</p>
    ${isSelected ? waveTools(at) : nothing}
    ${
      entries.length
        ? html`<ul class="hoard-entries">${entries.map(entryChip)}</ul>`
        : html`<p class="hoard-entries quiet">(pick actors)</p>`
    }
  </li>`;
}

function waveTools(at: number) {
  const { length } = planState.hoardWaves;
  return html`<div class="row">
    <button id="hoardMoveUpBtn" class="plain small" data-hoard-change="earlier" ?disabled=${at === 0}>↑ Earlier</button>
    <button id="hoardMoveDownBtn" class="plain small" data-hoard-change="later" ?disabled=${at === length - 1}>↓ Later</button>
    <button id="hoardRemoveWaveBtn" class="plain small" data-hoard-change="removeWave">${length === 1 ? "Clear Wave" : "Remove Wave"}</button>
  </div>`;
}

const entryChip = ({ actor_id, count }: HoardWaveEntry) =>
  html`<li data-hoard-actor=${actor_id}>
    <span title=${actor_id} data-i18n-skip>${actorName(actor_id)}</span>
    <button data-hoard-change="fewer" title="Fewer" aria-label="Fewer">−</button>
    <b>${count}</b>
    <button data-hoard-change="more" title="More" aria-label="More">+</button>
    <button data-hoard-change="remove" title="Remove from wave" aria-label="Remove from wave">×</button>
  </li>`;
