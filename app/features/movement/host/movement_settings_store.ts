import { handlersOf } from "../../../host/operation_registry.ts";
import { presetStore } from "../../../host/profile_stores/presets.ts";
import { fileWith, shortened, storedFlag, writtenAt } from "../../../host/profile_stores/stored_fields.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import {
  DEFAULT_PRESET,
  type MovementPreset,
  type MovementSettings,
  movementSettingsOperations,
} from "../shared/movement_settings.ts";

export const MOVEMENT_SETTINGS_FILENAME = "movement_settings.json";
const MOVEMENT_SETTINGS_VERSION = 1;

const emptyMovementSettings = (): MovementSettings => ({
  version: MOVEMENT_SETTINGS_VERSION,
  preset: {},
  autoApplyOnStart: false,
  updated_at: "",
});

/** An emptied field stays empty, and 0 is a value. */
const typedText = (value: unknown, fallback: string): string =>
  value === undefined || typeof value === "object" ? fallback : shortened(String(value), 64);

function normalizeMovementPreset(preset: unknown): MovementPreset {
  const fields = recordOf(preset);
  const normalized = Object.entries(DEFAULT_PRESET).map(([name, usual]) => [
    name,
    typeof usual === "string" ? typedText(fields[name], usual) : storedFlag(fields[name]),
  ]);
  return Object.fromEntries(normalized);
}

export function normalizeMovementSettingsPayload(payload: unknown, now: Date) {
  const fields = recordOf(payload);
  const { preset } = fields;
  // An empty preset is none. Filled up, it would be applied to the game as if the user had saved it.
  const saved = Array.isArray(preset) || Object.keys(recordOf(preset)).length > 0;
  const data: MovementSettings = {
    version: MOVEMENT_SETTINGS_VERSION,
    preset: saved ? normalizeMovementPreset(preset) : {},
    autoApplyOnStart: storedFlag(fields.autoApplyOnStart ?? fields.auto_apply_on_load),
    updated_at: writtenAt(fields, now),
  };
  return { data, warnings: [] };
}

const store = presetStore<MovementSettings>(MOVEMENT_SETTINGS_FILENAME, "autoApplyOnStart", {
  empty: emptyMovementSettings,
  recognizes: fileWith({
    preset: (preset) => typeof preset === "object",
    autoApplyOnStart: () => true,
    auto_apply_on_load: () => true,
  }),
  normalize: normalizeMovementSettingsPayload,
  emptyWarning: "Movement settings file was empty; started clean.",
  malformedWarning: "Movement settings file was malformed and was ignored: ",
});

export function movementSettingsHandlers(profile: string) {
  const { load, save } = store.operations(profile);
  return handlersOf(movementSettingsOperations, { loadMovementSettings: load, saveMovementSettings: save });
}
