import { basename, dirname } from "node:path";
import { byAge, folderEntries } from "../../../host/files/entries.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import type { Slots } from "../shared/game_commands.ts";
import { phases } from "./phases.ts";
import { hasEnded } from "./replay_run.ts";
import { isCharacterSave, type SaveAccess } from "./save_access.ts";
import { type SettlingTools, settlePending } from "./settle_pending.ts";

export interface ReplayTools extends SettlingTools {
  saves: SaveAccess;
  now(): number;
}

const AUTOSAVE_MS = 10_000;
const BEING_WRITTEN: readonly string[] = ["SAVE_CHANGED", "SAVE_READ_BUSY"];

/** Moves the run on by one phase at most. What goes wrong is told by the run itself. */
export async function advance(tools: ReplayTools): Promise<void> {
  const { run } = tools.journal;
  if (!run || hasEnded(run)) return;
  try {
    await step(tools);
  } catch (error) {
    await noteFailure(tools, error);
  }
}

async function step(tools: ReplayTools): Promise<void> {
  const { journal, game, transaction, now } = tools;
  if (journal.current().pending) await settlePending(tools);
  if (journal.current().pending || hasEnded(journal.current())) return;

  const status = await game.status();
  if (!status.loaded) return journal.tell(status.message || "Waiting for the character to load");
  journal.tell(null);
  const run = journal.current();
  // The computer's clock was put back: the phase would wait until it is as late again.
  if (run.since > now()) return journal.change({ since: now() });
  if (run.automatic && run.holdingGuid && ![run.guid, run.holdingGuid].includes(status.guid)) {
    throw new Error("An unexpected character loaded; setup stopped before further save edits.");
  }
  if (!run.spec) throw new Error("The game did not say what to prepare.");

  const { work, limitMs, limitedOnlyWhen } = phases[run.phase];
  const outcome = await work?.({
    run,
    section: run.spec.section,
    game: status,
    waited: now() - run.since,
    ask: game.ask,
    checkDisk: transaction.checkDisk,
    prepareAutomatic: () => prepareAutomatic(tools),
  });
  if (outcome?.stage) return transaction.stage(outcome.stage);
  if (outcome?.send) return game.sendOnce({ ...journal.current(), ...outcome.marks }, outcome.send);
  if (outcome?.enter) return journal.enter(outcome.enter, outcome.marks);

  const isLimited = limitMs !== undefined && (!limitedOnlyWhen || run.automatic);
  if (isLimited && now() - run.since > limitMs) {
    throw new Error("Replay preparation did not settle; no action was repeated. Your backup is retained.");
  }
}

/** Once chosen, the second character stays the same, whatever else is saved meanwhile. */
async function prepareAutomatic({ journal, game, saves }: ReplayTools): Promise<void> {
  const { guid = "", slots } = journal.current();
  if (!slots) await journal.change(await findHoldingCharacter(saves, guid));
  const chosen = journal.current();
  if (!chosen.slots || !chosen.holdingGuid) return;
  await game.ask("loader_bind", { slots: chosen.slots, holding_guid: chosen.holdingGuid });
}

const slotOf = (file: string): string => `C_${basename(file).replace(/\.sav$/i, "")}`;

/** The other saves beside one, the newest first. */
async function savesBeside(file: string): Promise<string[]> {
  const entries = await folderEntries(dirname(file));
  return entries
    .filter(({ name, stats }) => stats.isFile() && isCharacterSave(name) && name !== basename(file))
    .sort(byAge)
    .map(({ path }) => path);
}

/** Finds the character to load while the save of the original one is edited. */
async function findHoldingCharacter(
  saves: SaveAccess,
  guid: string,
): Promise<{ slots: Slots; holdingGuid: string }> {
  const { file } = await saves.locate(guid);
  for (const other of await savesBeside(file)) {
    const holdingGuid = await saves
      .decode(other)
      .then(({ yaml }) => saves.python("identity", yaml))
      .then(
        (identity) => identity.guid,
        () => guid,
      );
    if (holdingGuid !== guid) return { slots: { original: slotOf(file), other: slotOf(other) }, holdingGuid };
  }
  throw new Error(
    "Automatic reload needs a second existing, loadable character in the same save profile. No save was edited.",
  );
}

/** The run says what went wrong, also when that can't be written down. */
export async function noteFailure({ journal, now }: ReplayTools, error: unknown): Promise<void> {
  const { phase, pending, readWaitSince, error: known } = journal.current();
  // While the game is closed, each look at it fails alike.
  const isKnown = phase === "uncertain" && known === messageOf(error);
  if (phase === "interrupted" || isKnown) return;
  const waitsSince = Math.min(readWaitSince ?? now(), now());
  const isBeingWritten = BEING_WRITTEN.includes(codeOf(error)) && phases[phase].readsSave && !pending;
  try {
    if (isBeingWritten && now() - waitsSince <= AUTOSAVE_MS) {
      await journal.change({ readWaitSince: waitsSince, error: "Waiting for the game autosave to settle…" });
    } else {
      await journal.enter(pending ? "uncertain" : "failed", { error: messageOf(error) });
    }
  } catch (problem) {
    journal.tell(messageOf(problem));
    throw problem;
  }
}
