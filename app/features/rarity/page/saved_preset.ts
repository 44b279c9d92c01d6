/** The player's own weights, kept on disk. They reach the sliders; the game gets them when he applies them. */

import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { heldFile } from "../../../page/kept/held_file.ts";
import { NOT_AS_SHOWN, tellSaved } from "../../../page/kept/tell_saved.ts";
import { stateSlice } from "../../../page/state.ts";
import type { StoreWriteReply } from "../../../shared/profile_stores.ts";
import type { RarityPreset, RaritySettings } from "../shared/rarity_settings.ts";
import { rarityStatus } from "./drop_weights.ts";
import {
  areSlidersChosen,
  currentRarityPreset,
  setRarityPreset,
  sliderState,
  slidersDifferFrom,
} from "./sliders.ts";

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

const settings = heldFile<RaritySettings>({
  load: () => zorv.loadRaritySettings(),
  save: ({ version, preset, rememberOnStart }) =>
    zorv.saveRaritySettings({ version, preset, rememberOnStart }),
  show(data) {
    presetState.raritySavedPreset = data?.updated_at ? data.preset : null;
    presetState.rarityRememberOnStart = data?.rememberOnStart ?? false;
    rarityRememberPreset.checked = presetState.rarityRememberOnStart;
  },
});

export async function loadRaritySettings(): Promise<void> {
  const reply = await settings.load();
  if (!reply.ok) return setLine(rarityStatus, reply.message, "warning");
  const { raritySavedPreset: saved, rarityRememberOnStart: remember } = presetState;
  const [problem] = reply.warnings;
  // A preset that could not be read is not "none".
  if (!saved) return setLine(rarityStatus, problem ?? NONE_SAVED, problem && "warning");
  if (!remember) return setLine(rarityStatus, NOT_REMEMBERED);
  setRarityPreset(saved);
  sliderState.raritySlidersSaved = true;
  setLine(rarityStatus, BROUGHT_BACK, "ok");
}

const tell = (reply: StoreWriteReply<RaritySettings>, ...texts: string[]): void =>
  tellSaved(rarityStatus, reply, texts, "Rarity preset save failed.");

async function savePreset(): Promise<void> {
  const preset = currentRarityPreset();
  tell(await settings.change((data) => ({ ...data, preset })), SAVED);
}

/** What the player has not set himself would only wipe his preset. Without one, there would be nothing to remember. */
async function saveRemember(): Promise<void> {
  const [shown, rememberOnStart] = [currentRarityPreset(), rarityRememberPreset.checked];
  const isOwn = areSlidersChosen();
  const reply = await settings.change((data) => ({
    ...data,
    preset: data.updated_at && !isOwn ? data.preset : shown,
    rememberOnStart,
  }));
  const isShown = !slidersDifferFrom(presetState.raritySavedPreset ?? shown);
  tell(reply, rememberOnStart ? REMEMBERED : FORGOTTEN, ...(isShown ? [] : [NOT_AS_SHOWN]));
}

async function loadSavedPreset(): Promise<void> {
  // The phone may have saved another one.
  const reply = await settings.load();
  if (!reply.ok) return setLine(rarityStatus, reply.message, "warning");
  const { raritySavedPreset: saved } = presetState;
  if (saved) setRarityPreset(saved);
  setLine(rarityStatus, saved ? LOADED : "No saved rarity preset to load.", saved ? "ok" : "warning");
}

export function wireSavedPreset(): void {
  onClick("#raritySavePresetBtn", savePreset);
  onClick("#rarityLoadPresetBtn", loadSavedPreset);
  rarityRememberPreset.addEventListener("change", saveRemember);
}
