import { handlersOf } from "../../../host/operation_registry.ts";
import { presetStore } from "../../../host/profile_stores/presets.ts";
import { fileWith, storedFlag, writtenAt } from "../../../host/profile_stores/stored_fields.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  DEFAULT_RARITY_PRESET,
  RARITY_KEYS,
  type RarityPreset,
  type RaritySettings,
  raritySettingsOperations,
} from "../shared/rarity_settings.ts";

export const RARITY_SETTINGS_FILENAME = "rarity_settings.json";
const RARITY_SETTINGS_VERSION = 1;

const emptyRaritySettings = (): RaritySettings => ({
  version: RARITY_SETTINGS_VERSION,
  preset: { ...DEFAULT_RARITY_PRESET },
  rememberOnStart: false,
  updated_at: "",
});

function percentage(value: unknown, fallback: number): number {
  const number = typeof value === "object" && value ? Number.NaN : Number(value);
  return Number.isFinite(number) ? Math.min(100, Math.max(0, Math.round(number))) : fallback;
}

export function normalizeRarityPreset(preset: unknown): RarityPreset {
  const fields = recordOf(preset);
  const normalized = RARITY_KEYS.map((key) => [key, percentage(fields[key], DEFAULT_RARITY_PRESET[key])]);
  return Object.fromEntries(normalized);
}

function normalizeRaritySettingsPayload(payload: unknown, now: Date) {
  const fields = recordOf(payload);
  const data: RaritySettings = {
    version: RARITY_SETTINGS_VERSION,
    preset: normalizeRarityPreset(fields.preset),
    rememberOnStart: storedFlag(fields.rememberOnStart ?? fields.remember_on_start),
    updated_at: writtenAt(fields, now),
  };
  return { data, warnings: [] };
}

const store = presetStore<RaritySettings>(RARITY_SETTINGS_FILENAME, "rememberOnStart", {
  empty: emptyRaritySettings,
  recognizes: fileWith({
    preset: (preset) => typeof preset === "object",
    rememberOnStart: () => true,
    remember_on_start: () => true,
  }),
  normalize: normalizeRaritySettingsPayload,
  emptyWarning: "Rarity settings file was empty; started clean.",
  malformedWarning: "Rarity settings file was malformed and was ignored: ",
});
export const { filePath: raritySettingsFilePath } = store;

export function raritySettingsHandlers(profile: string) {
  const { load, save } = store.operations(profile);
  return handlersOf(raritySettingsOperations, { loadRaritySettings: load, saveRaritySettings: save });
}
