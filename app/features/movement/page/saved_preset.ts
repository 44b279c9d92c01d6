import { outcomeOf } from "../../../page/actions/command.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { scrollToRead } from "../../../page/controls/unmeant_clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { heldFile } from "../../../page/kept/held_file.ts";
import { NOT_AS_SHOWN, tellSaved } from "../../../page/kept/tell_saved.ts";
import { isSameVisit } from "../../../page/notices/notices.ts";
import { stateSlice } from "../../../page/state.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { StoreWriteReply } from "../../../shared/profile_stores.ts";
import { DEFAULT_PRESET, type MovementPreset, type MovementSettings } from "../shared/movement_settings.ts";
import { presetOn, runMovementAction } from "./movement_actions.ts";
import { currentPreset, isChanged, isShown, noteFilledIn, showPreset } from "./movement_values.ts";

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

const isSaved = ({ preset }: Pick<MovementSettings, "preset">): boolean => Object.keys(preset).length > 0;

const settings = heldFile<Omit<MovementSettings, "updated_at">, MovementSettings>({
  load: () => zorv.loadMovementSettings(),
  save: ({ version, preset, autoApplyOnStart }) =>
    zorv.saveMovementSettings({ version, preset, autoApplyOnStart }),
  show(data) {
    presetState.movementSavedPreset = data && isSaved(data) ? { ...DEFAULT_PRESET, ...data.preset } : null;
    presetState.movementAutoApplyOnStart = data?.autoApplyOnStart ?? false;
    movementAutoApplySaved.checked = presetState.movementAutoApplyOnStart;
  },
});

function showSaved(preset: MovementPreset): void {
  showPreset(preset);
  noteFilledIn();
}

export async function loadMovementSettings(): Promise<void> {
  const reply = await settings.load();
  if (!reply.ok) return setLine(movementSavedSummary, reply.message, "warning");
  const { movementSavedPreset: preset, movementAutoApplyOnStart: isAutomatic } = presetState;
  if (!preset) {
    const [problem] = reply.warnings;
    // A preset that could not be read is not "none".
    return setLine(movementSavedSummary, problem ?? "No saved movement preset yet.", problem && "warning");
  }
  showSaved(preset);
  const text = isAutomatic
    ? "Saved movement preset loaded. Auto apply is enabled."
    : "Saved movement preset loaded.";
  setLine(movementSavedSummary, text, "ok");
}

function tell(reply: StoreWriteReply<MovementSettings>, ...texts: string[]): void {
  if (reply.ok && isShown(presetState.movementSavedPreset)) noteFilledIn();
  const on = presetOn();
  // How fast that is, the game alone knows.
  if (on && reply.ok) reply.warnings.push(`“${on}” is not in it.`);
  tellSaved(movementSavedSummary, reply, texts, "Movement preset save failed.");
  scrollToRead(movementSavedSummary);
}

async function savePreset(): Promise<void> {
  const preset = currentPreset();
  const reply = await settings.change((data) => ({ ...data, preset }));
  tell(reply, "Saved current movement values as the movement preset.");
}

/** Saves the values on show as well. Those that the player has not touched take the place of no saved preset. */
async function saveAutoApply(): Promise<void> {
  const [shown, isMeant, autoApplyOnStart] = [currentPreset(), isChanged(), movementAutoApplySaved.checked];
  const { movementSavedPreset: before } = presetState;
  const reply = await settings.change((data) => ({
    ...data,
    preset: isSaved(data) && !isMeant ? data.preset : shown,
    autoApplyOnStart,
  }));
  const saved = autoApplyOnStart
    ? "Movement preset saved. Auto apply is enabled."
    : "Movement preset saved. Auto apply is disabled.";
  const { movementSavedPreset: now } = presetState;
  // The phone may have saved another one. It does not take the place of what the player has typed.
  if (now && isShown(before)) showSaved(now);
  tell(reply, saved, ...(isShown(now) ? [] : [NOT_AS_SHOWN]));
  if (!reply.ok) return;
  // Whoever ticks it in the game need not leave that for it. At once: later, he has typed other values.
  isConnected = false;
  applyWhenReady();
}

async function showSavedPreset(): Promise<void> {
  const reply = await settings.load();
  if (!reply.ok) return setLine(movementSavedSummary, reply.message, "warning");
  const { movementSavedPreset: preset } = presetState;
  if (!preset) {
    setLine(movementSavedSummary, "No saved movement preset to load.", "warning");
    return;
  }
  showSaved(preset);
  setLine(movementSavedSummary, "Loaded saved movement preset into the visible fields.", "ok");
}

/** The game that has had the preset. */
const KEPT = "zorv.movementGame";

// Another layout loads the page anew, but the game has been there all the time.
if (!isSameVisit) globalThis.sessionStorage?.removeItem(KEPT);

let isConnected = false;

export const autoApply: StatusView = {
  name: "movementAutoApply",
  clear() {
    isConnected = false;
  },
  show: applyWhenReady,
};

function applyWhenReady(): void {
  if (!bridgeState.snapshotReady || isConnected) return;
  isConnected = true;
  // Other parts of the page wait for the status, and the game may take its time.
  void applySavedPreset();
}

/** Once for each game: after a map load, it is the same. */
async function applySavedPreset(): Promise<void> {
  const { status, data } = await zorv.bridgeRequest({ path: "/bridge-info" });
  if (!status) {
    // The next status asks again.
    isConnected = false;
    return;
  }
  const game = textOf(data.instance);
  if (sessionStorage.getItem(KEPT) === game) return;
  // The phone may have saved another one, or changed the tick.
  const reply = await settings.load();
  if (!reply.ok) return setLine(movementSavedSummary, reply.message, "warning");
  const { movementSavedPreset: preset, movementAutoApplyOnStart: isWanted } = presetState;
  if (!preset || !isWanted || presetState.movementAutoAppliedThisSession) return;
  presetState.movementAutoAppliedThisSession = true;
  sessionStorage.setItem(KEPT, game);
  showSaved(preset);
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
  noteFilledIn();
  onClick("#movementSavePresetBtn", savePreset);
  onClick("#movementLoadSavedBtn", showSavedPreset);
  movementAutoApplySaved.addEventListener("change", saveAutoApply);
}
