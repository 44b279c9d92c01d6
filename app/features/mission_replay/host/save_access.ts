/** The saves of the game's characters, as a replay reads and edits them. */

import { realpath, stat } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, relative } from "node:path";
import { entryAt, folderEntries } from "../../../host/files/entries.ts";
import { readWhole } from "../../../host/files/held_files.ts";
import { codeOf, messageOf, noneIfMissing } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { accountIdOf, hasGameCodec, SAVE_MAX_BYTES, saveProblem } from "../../save_files/host/index.ts";
import type { ReplaySpec } from "../shared/replay_spec.ts";

interface DecodedSave {
  /** The real path. */
  file: string;
  /** As first read. */
  bytes: Uint8Array;
  /** The save's text. */
  yaml: string;
}

/** What the Python tool `mission_save_replay` makes of a save's text. */
interface HelperReplies {
  identity: { guid: string };
  /** The receipt says what was changed, and what was kept. */
  edit: { yaml: string; receipt: unknown };
  /** How far the mission is, null for one never begun; and "Active" while it is being played. */
  inspect: { guid: string; cursor: number | null; mission_status: string };
  /** Of a bookmark. */
  bookmark_capture: { spec: ReplaySpec; snapshot: string };
}

interface HelperRequest {
  action: keyof HelperReplies;
  yaml: string;
  /** Needed for all but "identity". */
  spec?: ReplaySpec;
}

export interface SaveTools {
  /** The game's folder with the saves of all accounts. */
  saveRoot: string;
  /** Runs `dispatch` of the Python tool. */
  helper(request: HelperRequest): Promise<{ ok?: unknown; message?: unknown }>;
  decrypt(save: Uint8Array, account: string): Promise<string>;
  /** In the form of the save that the text was in. */
  encrypt(yaml: string, account: string, from: Uint8Array): Promise<Uint8Array>;
}

/** All fail with what the player can read. */
export interface SaveAccess {
  /** Whether the game's saves can't be opened here. Among them may be some that the player has made here. */
  areClosed(): Promise<boolean>;
  /** The real path of a save, or of one that has gone; fails for what isn't a file of its own in the game's folder. */
  safeFile(file: string): Promise<string>;
  /** Undefined for one that has gone. */
  read(file: string): Promise<Uint8Array | undefined>;
  /** Whose save it is, told from its path. */
  account(file: string): string;
  /** Fails with the code "SAVE_CHANGED" when the game writes the save meanwhile. */
  decode(file: string): Promise<DecodedSave>;
  /** The one save of a character; fails when there is none, or more than one. */
  locate(guid: string): Promise<DecodedSave>;
  python<Action extends keyof HelperReplies>(
    action: Action,
    yaml: string,
    spec?: ReplaySpec,
  ): Promise<HelperReplies[Action]>;
  decrypt(save: Uint8Array, account: string): Promise<string>;
  encrypt(yaml: string, account: string, from: Uint8Array): Promise<Uint8Array>;
}

const MOST_SAVES = 256;
const DEEPEST_FOLDER = 4;

/** Profiles and the game's own backups have other names. */
export const isCharacterSave = (name: string): boolean => /^\d+\.sav$/i.test(name);

/** Links are left out: behind one may be the same save again, or a file of somebody else's. */
async function characterSavesIn(folder: string, depth = 0): Promise<string[]> {
  const saves: string[] = [];
  for (const { name, path, stats } of await folderEntries(folder)) {
    if (stats.isFile() && isCharacterSave(name)) saves.push(path);
    if (stats.isDirectory() && depth < DEEPEST_FOLDER) {
      saves.push(...(await characterSavesIn(path, depth + 1)));
    }
    if (saves.length > MOST_SAVES) throw new Error("Too many character saves to identify safely");
  }
  return saves;
}

export function createSaveAccess({ saveRoot, helper, decrypt, encrypt }: SaveTools): SaveAccess {
  async function safeFile(file: string): Promise<string> {
    const path = join(await realpath(dirname(file)), basename(file));
    const inside = relative(await realpath(saveRoot), path);
    const itself = await entryAt(path);
    if (!inside || inside.startsWith("..") || isAbsolute(inside) || itself?.isFile() === false) {
      throw new Error("Save is outside the native save folder");
    }
    return path;
  }

  const allSaves = async () => (await characterSavesIn(saveRoot).catch(noneIfMissing)) ?? [];

  async function areClosed(): Promise<boolean> {
    // The page asks at each start: nobody is to read all saves for that.
    if (hasGameCodec()) return false;
    for (const file of await allSaves()) {
      // One that can't be read tells nothing of the others.
      const save = await readWhole(file).catch(() => undefined);
      if (save && saveProblem(save)) return true;
    }
    return false;
  }

  const read = async (file: string) => readWhole(await safeFile(file)).catch(noneIfMissing);

  function account(file: string): string {
    const id = file.split(/[/\\]/).findLast((name) => accountIdOf(name) === name && name);
    if (!id) throw new Error("Save account could not be identified");
    return id;
  }

  async function decode(file: string): Promise<DecodedSave> {
    const path = await safeFile(file);
    if ((await stat(path)).size > SAVE_MAX_BYTES) throw new Error("Save exceeds the 48 MB limit");
    const bytes = await readWhole(path);
    const opened = await decrypt(bytes, account(path)).then(
      (yaml) => ({ yaml }),
      (error) => ({ error }),
    );
    // One that the game has half written can't be opened either.
    if (!bytes.equals(await readWhole(path))) {
      throw Object.assign(new Error("The save changed while reading it"), { code: "SAVE_CHANGED" });
    }
    if ("error" in opened) throw opened.error;
    return { file: path, bytes, yaml: opened.yaml };
  }

  /** What the game is writing just now is whole a moment later. */
  const decodeSettled = (file: string): Promise<DecodedSave> =>
    decode(file).catch((error) => {
      if (codeOf(error) !== "SAVE_CHANGED") throw error;
      return decode(file);
    });

  async function python<Action extends keyof HelperReplies>(action: Action, yaml: string, spec?: ReplaySpec) {
    const reply = await helper({ action, yaml, ...(spec && { spec }) });
    if (reply.ok !== true) throw new Error(textOf(reply.message) || "The local save helper failed");
    return reply as { ok: true } & HelperReplies[Action];
  }

  async function locate(guid: string): Promise<DecodedSave> {
    const matches: DecodedSave[] = [];
    const files = await allSaves();
    const problems: string[] = [];
    for (const file of files) {
      const save = await decodeSettled(file).catch((error) => void problems.push(messageOf(error)));
      // Most saves are another character's: to see that takes no Python.
      if (!save?.yaml.replaceAll("-", "").toLowerCase().includes(guid)) continue;
      if ((await python("identity", save.yaml)).guid === guid) matches.push(save);
    }
    const [problem] = problems;
    // They are there, but in a form that nobody here can read.
    if (problem && problems.length === files.length) throw new Error(`${problem} No save was edited.`);
    const [save] = matches;
    if (!save || matches.length > 1) {
      throw new Error("The original character save is missing or ambiguous; no save was edited");
    }
    return save;
  }

  return { areClosed, safeFile, read, account, decode, locate, python, decrypt, encrypt };
}
