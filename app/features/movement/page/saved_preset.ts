import { outcomeOf } from "../../../page/actions/command.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import { DEFAULT_PRESET, type MovementPreset, type MovementSettings } from "../shared/movement_settings.ts";
import { runMovementAction } from "./movement_actions.ts";
import { currentPreset, showPreset } from "./movement_values.ts";

const { movementAutoApplySaved, movementSavedSummary } = elementGroup({
  movementAutoApplySaved: "input",
  movementSavedSummary: "p",
});

const presetState = stateSlice({
  movementSavedPreset: null as MovementPreset | null,
  movementAutoApplyOnStart: false,
  /** Once for each load of the page, whatever came of it. */
  movementAutoAppliedThisSession: false,
});

const saves = newestAnswers();

function takeSettings({ preset, autoApplyOnStart }: MovementSettings): void {
  const isSaved = Object.keys(preset).length > 0;
  presetState.movementSavedPreset = isSaved ? { ...DEFAULT_PRESET, ...preset } : null;
  presetState.movementAutoApplyOnStart = autoApplyOnStart;
  movementAutoApplySaved.checked = autoApplyOnStart;
}

export async function loadMovementSettings(): Promise<void> {
  const { ok, message, data, warnings } = await zorv.loadMovementSettings();
  if (!ok) return setLine(movementSavedSummary, message || "Movement preset load failed.", "warning");
  takeSettings(data);
  const { movementSavedPreset: preset, movementAutoApplyOnStart: isAutomatic } = presetState;
  if (!preset) {
    // A preset that could not be read is not "none".
    return setLine(
      movementSavedSummary,
      warnings[0] ?? "No saved movement preset yet.",
      warnings[0] && "warning",
    );
  }
  showPreset(preset);
  const text = isAutomatic
    ? "Saved movement preset loaded. Auto apply is enabled."
    : "Saved movement preset loaded.";
  setLine(movementSavedSummary, text, "ok");
}

async function savePreset(saved: string): Promise<void> {
  const reply = await saves.wait(
    zorv.saveMovementSettings({
      version: 1,
      preset: currentPreset(),
      autoApplyOnStart: movementAutoApplySaved.checked,
    }),
  );
  if (!reply) return;
  if (!reply.ok) {
    // The box says what the next start will do.
    movementAutoApplySaved.checked = presetState.movementAutoApplyOnStart;
    return setLine(movementSavedSummary, reply.message || "Movement preset save failed.", "bad");
  }
  const { data, warnings } = reply;
  takeSettings(data);
  setTexts(movementSavedSummary, [saved, ...warnings], warnings.length ? "warning" : "ok");
}

function showSavedPreset(): void {
  const { movementSavedPreset: preset } = presetState;
  if (!preset) {
    setLine(movementSavedSummary, "No saved movement preset to load.", "warning");
    return;
  }
  showPreset(preset);
  setLine(movementSavedSummary, "Loaded saved movement preset into the visible fields.", "ok");
}

export const autoApply: StatusView = {
  name: "movementAutoApply",
  show() {
    const { movementSavedPreset: preset, movementAutoApplyOnStart: isWanted } = presetState;
    if (!preset || !isWanted || !bridgeState.snapshotReady || presetState.movementAutoAppliedThisSession)
      return;
    presetState.movementAutoAppliedThisSession = true;
    // Other parts of the page wait for the status, and the game may take its time.
    void applySavedPreset(preset);
  },
};

async function applySavedPreset(preset: MovementPreset): Promise<void> {
  showPreset(preset);
  setLine(movementSavedSummary, "Applying the saved movement preset...");
  const result = await runMovementAction("movement_apply_all");
  if (actionSucceeded(result)) {
    setLine(movementSavedSummary, "Applied the saved movement preset after the game connected.", "ok");
  } else {
    const texts = ["Could not apply the saved movement preset.", outcomeOf(result).text];
    setTexts(movementSavedSummary, texts, "warning");
  }
}

export function wireSavedPreset(): void {
  onClick("#movementSavePresetBtn", () =>
    savePreset("Saved current movement values as the movement preset."),
  );
  onClick("#movementLoadSavedBtn", showSavedPreset);
  movementAutoApplySaved.addEventListener("change", () =>
    savePreset(
      movementAutoApplySaved.checked
        ? "Movement preset saved. Auto apply is enabled."
        : "Movement preset saved. Auto apply is disabled.",
    ),
  );
}
