/** How the selected wave fights: fields that most players never need. */

import { getFloat, getInt, getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { type HoardWave, waveRanges } from "../shared/index.ts";

const {
  hoardWaveDistance,
  hoardWaveSpacing,
  hoardWaveScale,
  hoardWaveAggro,
  hoardSpawnPoints,
  hoardBurstSize,
  hoardStagger,
  hoardAutoCleanup,
} = elementGroup({
  hoardWaveDistance: "input",
  hoardWaveSpacing: "input",
  hoardWaveScale: "input",
  hoardWaveAggro: "select",
  hoardSpawnPoints: "input",
  hoardBurstSize: "input",
  hoardStagger: "input",
  hoardAutoCleanup: "input",
});

type Option = keyof typeof waveRanges;

const fields: Readonly<Record<Option, readonly [field: HTMLInputElement, read: typeof getInt<number>]>> = {
  distance: [hoardWaveDistance, getFloat],
  spacing: [hoardWaveSpacing, getFloat],
  scale: [hoardWaveScale, getFloat],
  spawn_points: [hoardSpawnPoints, getInt],
  burst: [hoardBurstSize, getInt],
  stagger: [hoardStagger, getFloat],
};
const options = Object.keys(fields) as Option[];

let shown: HoardWave | undefined;

/** What the player is typing for a wave stays until he turns to another one. */
export function syncHoardEditFieldsFromSelected(wave: HoardWave): void {
  if (wave === shown) return;
  shown = wave;
  for (const option of options) fields[option][0].value = String(wave[option]);
  hoardWaveAggro.value = wave.aggro;
  hoardAutoCleanup.checked = wave.cleanup_loot;
}

/** The game may know more of them than the list. */
export function aggroLabel(aggro: string): string {
  const option = [...hoardWaveAggro.options].find(({ value }) => value === aggro);
  return option ? originalText(option) : aggro;
}

/** A field without a number leaves the option as it is. */
export function applyOptions(wave: HoardWave): void {
  for (const option of options) {
    const [field, read] = fields[option];
    const { min, max, fallback } = waveRanges[option];
    wave[option] = read(field, { min, max, fallback: wave[option] || fallback });
  }
  wave.aggro = getValue(hoardWaveAggro) || wave.aggro;
  wave.cleanup_loot = hoardAutoCleanup.checked;
  shown = undefined;
  syncHoardEditFieldsFromSelected(wave);
}
