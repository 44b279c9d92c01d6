/** The player's own weights, kept on disk. They reach the sliders; the game gets them when he applies them. */

import { onClick } from "../../../page/controls/clicks.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import type { RarityPreset, RaritySettings } from "../shared/rarity_settings.ts";
import { rarityStatus } from "./drop_weights.ts";
import { currentRarityPreset, setRarityPreset, sliderState } from "./sliders.ts";

const NONE_SAVED = "No saved rarity preset. Startup sliders use vanilla 100% weights.";
const NOT_REMEMBERED =
  "Saved rarity sliders found, but startup loading is off. Current sliders remain vanilla until you load or change them.";
const BROUGHT_BACK = "Saved rarity sliders loaded. Drops stay unchanged until you click Apply.";
const LOADED = "Loaded saved rarity sliders. Drops stay unchanged until you click Apply.";
const SAVED = "Saved current rarity sliders as the rarity preset.";
const REMEMBERED =
  "Rarity preset saved. It will load into the sliders on startup, but will not apply until you click Apply.";
const FORGOTTEN =
  "Rarity preset saved. Startup loading is off; sliders will start at vanilla unless you load the preset.";

const { rarityRememberPreset } = elementGroup({ rarityRememberPreset: "input" });

const presetState = stateSlice({
  raritySavedPreset: null as RarityPreset | null,
  rarityRememberOnStart: false,
});

const saves = newestAnswers();

function takeSettings({ preset, rememberOnStart, updated_at }: RaritySettings): void {
  presetState.raritySavedPreset = updated_at ? preset : null;
  presetState.rarityRememberOnStart = rememberOnStart;
  rarityRememberPreset.checked = rememberOnStart;
}

export async function loadRaritySettings(): Promise<void> {
  const { ok, data, message, warnings } = await zorv.loadRaritySettings();
  if (!ok) return setLine(rarityStatus, message || "Rarity preset load failed.", "warning");
  takeSettings(data);
  const { raritySavedPreset: saved, rarityRememberOnStart: remember } = presetState;
  // A preset that could not be read is not "none".
  if (!saved) return setLine(rarityStatus, warnings[0] ?? NONE_SAVED, warnings[0] && "warning");
  if (!remember) return setLine(rarityStatus, NOT_REMEMBERED);
  setRarityPreset(saved);
  sliderState.raritySlidersSaved = true;
  setLine(rarityStatus, BROUGHT_BACK, "ok");
}

async function saveRaritySettings(success: string): Promise<void> {
  const reply = await saves.wait(
    zorv.saveRaritySettings({
      version: 1,
      preset: currentRarityPreset(),
      rememberOnStart: rarityRememberPreset.checked,
    }),
  );
  if (!reply) return;
  if (reply.ok) {
    const { data, warnings } = reply;
    takeSettings(data);
    setTexts(rarityStatus, [success, ...warnings], warnings.length ? "warning" : "ok");
  } else {
    // The box says what the next start will do.
    rarityRememberPreset.checked = presetState.rarityRememberOnStart;
    setLine(rarityStatus, reply.message || "Rarity preset save failed.", "bad");
  }
}

function loadSavedPreset(): void {
  const { raritySavedPreset: saved } = presetState;
  if (saved) setRarityPreset(saved);
  setLine(rarityStatus, saved ? LOADED : "No saved rarity preset to load.", saved ? "ok" : "warning");
}

export function wireSavedPreset(): void {
  onClick("#raritySavePresetBtn", () => saveRaritySettings(SAVED));
  onClick("#rarityLoadPresetBtn", loadSavedPreset);
  rarityRememberPreset.addEventListener("change", () =>
    saveRaritySettings(rarityRememberPreset.checked ? REMEMBERED : FORGOTTEN),
  );
}
