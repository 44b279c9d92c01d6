/**
 * Changes the player's save. Whatever happens at whatever moment, the old save or the new one is there whole, and a
 * verified copy of the old one in the run's folder.
 */

import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { writeFileWhole } from "../../../host/write_whole.ts";
import { codeOf } from "../../../shared/errors.ts";
import { sha256 } from "../../../shared/sha256.ts";
import type { Phase } from "../shared/phases.ts";
import type { GameLink } from "./game_link.ts";
import type { Journal } from "./journal.ts";
import type { Staging } from "./phases.ts";
import type { ReplayRun } from "./replay_run.ts";
import type { SaveAccess } from "./save_access.ts";

const stagings: Readonly<Record<Staging, { backup: string; candidate: string; next: Phase }>> = {
  first: { backup: "before.sav", candidate: "candidate.sav", next: "open_original" },
  entry: {
    backup: "before-entry-refresh.sav",
    candidate: "entry-refresh-candidate.sav",
    next: "open_original_refresh",
  },
};

/** The game may still be writing the save of the character that it has just unloaded. */
const SETTLED_MS = 350;

const IN_USE: readonly string[] = ["EBUSY", "EACCES", "EPERM"];

export interface SaveTransactionOptions {
  journal: Journal;
  game: GameLink;
  saves: SaveAccess;
  /** Holds a folder for each run. */
  runs: string;
  wait(milliseconds: number): Promise<unknown>;
  now(): number;
}

export type SaveTransaction = ReturnType<typeof createSaveTransaction>;

export function createSaveTransaction({ journal, game, saves, runs, wait, now }: SaveTransactionOptions) {
  const folder = () => join(runs, journal.current().id);

  /** Fails with the complaint unless the save is as it was. */
  async function expectSave(file: string, hash: string | undefined, complaint: string): Promise<void> {
    const bytes = await readFile(await saves.safeFile(file));
    if ((await sha256(bytes)) !== hash) throw new Error(complaint);
  }

  /** Never replaces another copy. */
  async function keepCopy(name: string, bytes: Uint8Array, complaint: string): Promise<void> {
    const path = join(folder(), name);
    await mkdir(folder(), { recursive: true });
    await writeFile(path, bytes, { flag: "wx", flush: true });
    if (!(await readFile(path)).equals(bytes)) throw new Error(complaint);
  }

  async function install(file: string, bytes: Uint8Array, complaint: string): Promise<void> {
    // Once: what keeps the file may be the game, with a newer save.
    await writeFileWhole(await saves.safeFile(file), bytes, { once: true });
    await expectSave(file, await sha256(bytes), complaint);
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

  return {
    /** Puts the chosen progress into the save of the original character, while another one is loaded. */
    async stage(staging: Staging): Promise<void> {
      const { backup, candidate, next } = stagings[staging];
      await expectHolding();
      await journal.enter("locating");
      const { guid = "", spec } = journal.current();
      const { file, bytes, yaml } = await saves.locate(guid);
      await expectHolding();
      await wait(SETTLED_MS);
      const sourceHash = await sha256(bytes);
      await expectSave(file, sourceHash, "Original save is still changing; nothing was edited");

      const account = saves.account(file);
      await keepCopy(backup, bytes, "The original backup could not be verified");
      await journal.change({
        ...{ file, account, backupVerified: true },
        ...(staging === "first" && { sourceHash }),
      });

      const { yaml: edited, receipt } = await saves.python("edit", yaml, spec);
      const encrypted = await saves.encrypt(edited, account);
      if ((await saves.decrypt(encrypted, account)) !== edited) {
        throw new Error("Edited save did not round-trip; nothing was installed");
      }
      const edit = { candidateHash: await sha256(encrypted), preservation: receipt };
      await keepCopy(candidate, encrypted, "Edited save could not be kept; nothing was installed");

      await journal.change({ ...edit, pending: { action: "write", key: "write", next } });
      await expectHolding();
      await expectSave(file, sourceHash, "Original save changed before installation");
      await install(file, encrypted, "Installed save could not be verified");
      await journal.enter(next, { pending: null });
    },

    /** Whether the latest edit is what the save now holds. */
    async isInstalled({ file = "", candidateHash }: ReplayRun): Promise<boolean> {
      return (await sha256(await readFile(await saves.safeFile(file)))) === candidateHash;
    },

    /** Fails unless the game has kept the chosen progress; when "lenient", only unless it is the same character. */
    async checkDisk(rule: "strict" | "lenient"): Promise<void> {
      const { file = "", spec, guid, checkpoint, readWaitSince } = journal.current();
      const { yaml } = await saves.decode(file).catch((error) => {
        throw IN_USE.includes(codeOf(error)) ? Object.assign(error, { code: "SAVE_READ_BUSY" }) : error;
      });
      const found = await saves.python("inspect", yaml, spec);
      const isChosen = found.cursor === checkpoint && found.mission_status === "Active";
      if (found.guid !== guid || (rule === "strict" && !isChosen)) {
        throw new Error("The game restored different save progress; replay was not marked ready");
      }
      if (readWaitSince) await journal.change({ readWaitSince: null });
    },

    /** Puts the save back as it was before the run, and keeps the one that it replaces. */
    async restore(): Promise<void> {
      const run = journal.run;
      if (!run?.sourceHash) throw new Error("There is no pre-replay backup");
      const before = await game.ask("restore_guard", {});
      if (!before.loaded || before.guid === run.guid) {
        throw new Error("Choose another existing character before restoring the pre-replay save");
      }
      if (before.lease && before.lease !== run.id) throw new Error("Another replay owns the controls");

      const { file = "", account = "", sourceHash, guid } = run;
      const replaced = await saves.decode(file);
      const backup = await readFile(join(folder(), stagings.first.backup));
      const isSameCharacter = (await saves.python("identity", replaced.yaml)).guid === guid;
      if (!isSameCharacter || (await sha256(backup)) !== sourceHash) {
        throw new Error("Backup or target identity differs; no restore issued");
      }
      if ((await saves.python("identity", await saves.decrypt(backup, account))).guid !== guid) {
        throw new Error("Backup character differs");
      }

      const after = await game.ask("restore_guard", {});
      const isSameGame = after.session === before.session && after.pid === before.pid;
      if (!after.loaded || after.guid === guid || !isSameGame) {
        throw new Error("Character changed before restore");
      }
      await keepCopy(
        `before-restore-${now()}.sav`,
        replaced.bytes,
        "The current save could not be kept; no restore issued",
      );
      await expectSave(file, await sha256(replaced.bytes), "Save changed before restore");
      await install(file, backup, "Restore could not be verified");
    },
  };
}
