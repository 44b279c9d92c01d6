/** The player's own choice in the form, which is saved with each change and comes back with the next start. */

import { answerIn } from "../../../page/actions/answers.ts";
import { elementGroup } from "../../../page/elements.ts";
import { readStoredRecord, store } from "../../../page/kept/page_storage.ts";
import type { AfkLobbySelection } from "../shared/index.ts";
import type { Loose } from "./fields.ts";
import { fillForm, typedForm } from "./form.ts";
import { keptSelection, selectionDatabase } from "./kept_selection.ts";
import { isLocked } from "./lobby_state.ts";

const KEY = "zorv.afk-lobby.v1";
/** Busy with a game, a computer may need seconds for it; who goes on without it may write over a long list. */
const SLOW_MS = 10_000;

const { afkAnswer } = elementGroup({ afkAnswer: "p" });

const kept = keptSelection({
  readSmall: () => readStoredRecord(KEY),
  writeSmall: (text) => store(KEY, text),
  large: selectionDatabase,
});

let tellLoaded = () => {};
/** Until then the form may lack a long list, which a change would leave out. */
export const draftLoaded = new Promise<void>((resolve) => {
  tellLoaded = resolve;
});

export async function loadDraft(): Promise<void> {
  const slow = new Promise((resolve) => setTimeout(resolve, SLOW_MS));
  await Promise.race([kept.load(fillForm, () => !isLocked()), slow]);
  tellLoaded();
}

/** Empty once a later change could be saved. */
let problem = "";

export async function saveDraft(): Promise<void> {
  const reason = await kept.save(typedForm());
  problem =
    reason &&
    `Could not save AFK lists: ${reason}. Keep this window open and copy your lists before closing.`;
  if (problem) answerIn(afkAnswer).tell({ text: problem, kind: "bad", problem: () => problem });
}

/** As it was before the form showed what runs. */
let own: AfkLobbySelection | undefined;

export function showRunning(config: Loose): void {
  own ??= typedForm();
  fillForm(config);
}

/** What says which items a guest gets, and how. */
const ITEMS = [
  "guaranteed_codes",
  "codes",
  "loot",
  "loot_mode",
  "random_count",
  "serial_override_level",
  "serial_level",
] as const;

const partOf = (selection: AfkLobbySelection, names: readonly (keyof AfkLobbySelection)[]): Loose =>
  Object.fromEntries(names.map((name) => [name, selection[name]]));

/**
 * What has run is the choice from now on. But a phone may have started it, with lists of its own: the player's stay, and
 * so does how their items are sent.
 */
export function takeOverRun(): void {
  if (!own) return;
  const hasItems = (own.guaranteed_codes + own.codes).trim() !== "";
  fillForm({
    ...typedForm(),
    ...(hasItems && partOf(own, ITEMS)),
    ...(own.kick_exempt_names.trim() && partOf(own, ["kick_exempt_names"])),
  });
  own = undefined;
  void saveDraft();
}
