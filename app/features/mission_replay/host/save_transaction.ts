/**
 * Changes the player's save. Whatever happens at whatever moment, the old save or the new one is there whole, and a
 * verified copy of the old one in the run's folder.
 */

import { stat } from "node:fs/promises";
import { isHeld } from "../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { sha256 } from "../../../shared/sha256.ts";
import type { Phase } from "../shared/phases.ts";
import type { GameLink } from "./game_link.ts";
import type { Journal } from "./journal.ts";
import type { KeptSaves } from "./kept_saves.ts";
import type { Staging } from "./phases.ts";
import { BEFORE, backupOf, type ReplayRun } from "./replay_run.ts";
import type { SaveAccess } from "./save_access.ts";

const stagings: Readonly<Record<Staging, { backup: string; candidate: string; next: Phase }>> = {
  first: { backup: BEFORE, candidate: "candidate.sav", next: "open_original" },
  entry: {
    backup: "before-entry-refresh.sav",
    candidate: "entry-refresh-candidate.sav",
    next: "open_original_refresh",
  },
};

/** The game may still be writing the save of the character that it has just unloaded. */
const SETTLED_MS = 350;

const OWNER_MAY_WRITE = 0o200;
const LOCKED =
  "The character's save is read-only, so it stays as it is. Allow changes to the file, then try again.";

interface SaveTransactionOptions {
  journal: Journal;
  game: GameLink;
  saves: SaveAccess;
  kept: KeptSaves;
  wait(milliseconds: number): Promise<unknown>;
  now(): number;
}

export type SaveTransaction = ReturnType<typeof createSaveTransaction>;

export function createSaveTransaction({ journal, game, saves, kept, wait, now }: SaveTransactionOptions) {
  /** Undefined for a save that has gone. */
  async function hashOf(file: string): Promise<string | undefined> {
    const save = await saves.read(file);
    return save && sha256(save);
  }

  /** Fails with the complaint unless the save is as it was. */
  async function expectSave(file: string, hash: string | undefined, complaint: string): Promise<void> {
    if ((await hashOf(file)) !== hash) throw new Error(complaint);
  }

  /** Some players lock a save, so that it stays as it is. */
  async function expectUnlocked(file: string): Promise<void> {
    if (((await stat(file)).mode & OWNER_MAY_WRITE) === 0) throw new Error(LOCKED);
  }

  /** Fails with the complaint, and does nothing, unless the save is still the one with this hash. */
  async function install(
    file: string,
    bytes: Uint8Array,
    replaced: string | undefined,
    complaint: string,
  ): Promise<void> {
    const lastLook = () => expectSave(file, replaced, complaint);
    await writeFileWhole(await saves.safeFile(file), bytes, { lastLook });
  }

  /** Fails while the original character is loaded, which would write its save over ours. */
  async function expectHolding(): Promise<void> {
    const { loaded, guid } = await game.status();
    const run = journal.current();
    const isExpected = run.automatic ? guid === run.holdingGuid : Boolean(guid) && guid !== run.guid;
    if (!loaded || !isExpected) {
      throw new Error("The expected holding character is not loaded; the original save was not written");
    }
  }

  const transaction = {
    /** The player has asked for the run's end: that waits for what is under way, and for the game. */
    isGivenUp: false,

    /** Puts the chosen progress into the save of the original character, while another one is loaded. */
    async stage(staging: Staging): Promise<void> {
      const { backup, candidate, next } = stagings[staging];
      await expectHolding();
      await journal.enter("locating");
      const { id, guid = "", spec } = journal.current();
      const { file, bytes, yaml } = await saves.locate(guid);
      await expectUnlocked(file);
      await expectHolding();
      await wait(SETTLED_MS);
      const sourceHash = await sha256(bytes);
      await expectSave(file, sourceHash, "Original save is still changing; nothing was edited");

      const account = saves.account(file);
      await kept.copy(id, backup, bytes, "The original backup could not be verified");
      const found: Partial<ReplayRun> = {
        file,
        account,
        backupVerified: true,
        ...(staging === "first" && { sourceHash }),
      };
      const original = backupOf({ ...journal.current(), ...found });
      if (original && staging === "first") await kept.note({ ...original, keptAt: now() });
      await journal.change(found);

      const { yaml: edited, receipt } = await saves.python("edit", yaml, spec);
      const encrypted = await saves.encrypt(edited, account, bytes);
      if ((await saves.decrypt(encrypted, account)) !== edited) {
        throw new Error("Edited save did not round-trip; nothing was installed");
      }
      const candidateHash = await sha256(encrypted);
      await kept.copy(id, candidate, encrypted, "Edited save could not be kept; nothing was installed");

      // To edit it has taken its time.
      if (transaction.isGivenUp) return;
      const pending = { action: "write", key: "write", next } as const;
      await journal.change({ candidateHash, preservation: receipt, pending });
      await expectHolding();
      await install(file, encrypted, sourceHash, "Original save changed before installation");
      await expectSave(file, candidateHash, "Installed save could not be verified");
      await journal.enter(next, { pending: null });
    },

    /** Whether the latest edit is what the save now holds. */
    async isInstalled({ file = "", candidateHash }: ReplayRun): Promise<boolean> {
      return (await hashOf(file)) === candidateHash;
    },

    /** Fails unless the game has kept the chosen progress; when "lenient", only unless it is the same character. */
    async checkDisk(rule: "strict" | "lenient"): Promise<void> {
      const { file = "", spec, guid, checkpoint, readWaitSince } = journal.current();
      const { yaml } = await saves.decode(file).catch((error) => {
        throw isHeld(error) ? Object.assign(error, { code: "SAVE_READ_BUSY" }) : error;
      });
      const found = await saves.python("inspect", yaml, spec);
      const isChosen = found.cursor === checkpoint && found.mission_status === "Active";
      if (found.guid !== guid || (rule === "strict" && !isChosen)) {
        throw new Error("The game restored different save progress; replay was not marked ready");
      }
      if (readWaitSince) await journal.change({ readWaitSince: null });
    },

    /** Puts back the chosen save, or else the one from before the last run, and keeps the one that it replaces. */
    async restore(chosen: string): Promise<void> {
      const wanted = chosen ? kept.find(chosen) : journal.run && backupOf(journal.run);
      if (!wanted) throw new Error("There is no pre-replay backup");
      const { run, guid, file, account, hash } = wanted;
      const before = await game.ask("restore_guard", {});
      if (!before.loaded || before.guid === guid) {
        throw new Error("Choose another existing character before restoring the pre-replay save");
      }
      if (before.lease && before.lease !== journal.run?.id) {
        throw new Error("Another replay owns the controls");
      }

      const characterIn = async (save: Uint8Array) =>
        (await saves.python("identity", await saves.decrypt(save, account))).guid;
      const backup = await kept.read(wanted);
      const replaced = await saves.read(file);
      if (replaced) await expectUnlocked(file);
      // A save that has gone, or that can't be opened any more, is what a backup is for.
      const found = replaced && (await characterIn(replaced).catch(() => undefined));
      if ((found ?? guid) !== guid || (await sha256(backup)) !== hash) {
        throw new Error("Backup or target identity differs; no restore issued");
      }
      if ((await characterIn(backup)) !== guid) throw new Error("Backup character differs");

      const after = await game.ask("restore_guard", {});
      const isSameGame = after.session === before.session && after.pid === before.pid;
      if (!after.loaded || after.guid === guid || !isSameGame) {
        throw new Error("Character changed before restore");
      }
      if (replaced) {
        const complaint = "The current save could not be kept; no restore issued";
        const keptAt = now();
        const name = `before-restore-${keptAt}.sav`;
        await kept.copy(run, name, replaced, complaint);
        // Nobody goes back to one that can't be opened.
        if (found) await kept.note({ ...wanted, name, mission: "", keptAt, hash: await sha256(replaced) });
      }
      await install(file, backup, replaced && (await sha256(replaced)), "Save changed before restore");
      await expectSave(file, hash, "Restore could not be verified");
    },
  };
  return transaction;
}
