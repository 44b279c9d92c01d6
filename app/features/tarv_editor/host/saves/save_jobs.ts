/** What takes its time with large saves. Each runs in a thread of its own. Files travel as Base64. */

import type { RunJob } from "../../../../host/thread_job.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { makeSave, openSave, saveProblem } from "../../../save_files/host/index.ts";
import type { OpenedSave, SaveChanges, SaveFile } from "../../shared/editor_api.ts";
import { changedSave } from "./changed_save.ts";
import { readSaveText } from "./save_text.ts";

/** Another account may open the save. A thread's errors lose their class, but not what they hold. */
class AccountError extends Error {
  readonly needsAccount = true;
}

export const saveJobs = {
  async open(save: SaveFile): Promise<Omit<OpenedSave, "items">> {
    const { name, levels, lists } = readSaveText(await textOf(save));
    return {
      character: { name: name?.text ?? "", levels: levels.map(({ type, level }) => ({ type, level })) },
      lists: [...lists.values()].map(({ path, items }) => ({
        path,
        slots: items.map(({ slot, code }) => ({ slot: slot.name, code })),
      })),
    };
  },

  /** `name` is the one that the file will have, and with it may come the other form. */
  async change(save: SaveFile, changes: SaveChanges, name: string): Promise<string> {
    const text = changedSave(await textOf(save), changes);
    return isSealed(name) ? saveJobs.encrypt(text, save.account) : Buffer.from(text).toString("base64");
  },

  async decrypt(data: string, account: string): Promise<string> {
    const save = Buffer.from(data, "base64");
    const problem = saveProblem(save);
    if (problem) throw new Error(problem);
    if (!account) throw new AccountError("Enter the Steam or Epic account ID used by this save.");
    try {
      return read(await openSave(save, account));
    } catch (error) {
      throw new AccountError(messageOf(error));
    }
  },

  async encrypt(text: string, account: string): Promise<string> {
    const save = await makeSave(text, account);
    // The game gets nothing that can't be opened again.
    if (!Buffer.from(text).equals(await openSave(save, account)))
      throw new Error("The save could not be sealed.");
    return Buffer.from(save).toString("base64");
  },
};

export type RunSaveJob = RunJob<typeof saveJobs>;

const isSealed = (name: string): boolean => name.toLowerCase().endsWith(".sav");

const textOf = async ({ name, data, account }: SaveFile): Promise<string> =>
  isSealed(name) ? saveJobs.decrypt(data, account) : read(Buffer.from(data, "base64"));

function read(bytes: Uint8Array): string {
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    throw new Error("This file holds no text.");
  }
}
