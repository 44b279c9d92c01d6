/** Six sliders: how often each rarity drops, in percent of the game's own rate. */

import { getInt } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import { RARITY_KEYS, type RarityPreset } from "../shared/rarity_settings.ts";

const els = elementGroup({
  rarityCommonPercent: "input",
  rarityUncommonPercent: "input",
  rarityRarePercent: "input",
  rarityEpicPercent: "input",
  rarityLegendaryPercent: "input",
  rarityPearlescentPercent: "input",
  rarityCommonValue: "output",
  rarityUncommonValue: "output",
  rarityRareValue: "output",
  rarityEpicValue: "output",
  rarityLegendaryValue: "output",
  rarityPearlescentValue: "output",
});

const controls: Record<keyof RarityPreset, { slider: HTMLInputElement; value: HTMLElement }> = {
  common: { slider: els.rarityCommonPercent, value: els.rarityCommonValue },
  uncommon: { slider: els.rarityUncommonPercent, value: els.rarityUncommonValue },
  rare: { slider: els.rarityRarePercent, value: els.rarityRareValue },
  epic: { slider: els.rarityEpicPercent, value: els.rarityEpicValue },
  legendary: { slider: els.rarityLegendaryPercent, value: els.rarityLegendaryValue },
  pearlescent: { slider: els.rarityPearlescentPercent, value: els.rarityPearlescentValue },
};

export const sliderState = stateSlice({
  /** They show what was saved and came back at start-up: that stays until the game changes its weights. */
  raritySlidersSaved: false,
});

/** One keeps the focus when the player goes back to the game. */
export const holdsSlider = (): boolean =>
  document.hasFocus() && Object.values(controls).some(({ slider }) => slider === document.activeElement);

export const currentRarityPreset = (): RarityPreset => {
  const percentages = RARITY_KEYS.map((rarity) => [
    rarity,
    getInt(controls[rarity].slider, { min: 0, max: 100, fallback: 100 }),
  ]);
  return Object.fromEntries(percentages);
};

function drawPercentages(): void {
  const preset = currentRarityPreset();
  for (const rarity of RARITY_KEYS) {
    const { slider, value } = controls[rarity];
    value.textContent = `${preset[rarity]}%`;
    slider.style.setProperty("--at", value.textContent);
  }
}

/** They show what the player has chosen, not what the game has or what was saved. */
let areChosen = false;

export const areSlidersChosen = (): boolean => areChosen;

/** A rarity that is left out stays as it is. */
export function setRarityPreset(preset: Partial<RarityPreset>, isChosen = false): void {
  if (isChosen || slidersDifferFrom(preset)) areChosen = isChosen;
  for (const rarity of RARITY_KEYS) {
    const percentage = preset[rarity];
    if (percentage !== undefined) controls[rarity].slider.value = String(percentage);
  }
  drawPercentages();
}

export function slidersDifferFrom(preset: Partial<RarityPreset>): boolean {
  const shown = currentRarityPreset();
  return RARITY_KEYS.some((rarity) => (preset[rarity] ?? shown[rarity]) !== shown[rarity]);
}

/** The game counts its own rate as 1. Some versions of the mod tell percentages: 1.5 is one and a half percent. */
export function rarityWeightsToPercentPreset(weights: unknown): Partial<RarityPreset> {
  const told = recordOf(weights);
  const percentages = RARITY_KEYS.flatMap((rarity) => {
    const weight = numberOf(told[rarity]);
    if (weight === undefined) return [];
    const percentage = Math.round(weight > 1.0001 ? weight : weight * 100);
    return [[rarity, Math.min(100, Math.max(0, percentage))]];
  });
  return Object.fromEntries(percentages);
}

let moves = 0;

/** True once the player has moved one since this was called. */
export function watchSliders(): () => boolean {
  const before = moves;
  return () => moves !== before;
}

export function wireRaritySliders(): void {
  for (const { slider } of Object.values(controls)) {
    slider.addEventListener("input", () => {
      moves++;
      areChosen = true;
      drawPercentages();
    });
  }
}
