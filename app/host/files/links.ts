import { lstat } from "node:fs/promises";
import { codeOf } from "../../shared/errors.ts";

/** What is there under this name itself; undefined for nothing. */
const entryAt = (path: string) =>
  lstat(path).catch((error) => {
    if (codeOf(error) === "ENOENT") return undefined;
    throw error;
  });

export const isLink = async (path: string): Promise<boolean> =>
  (await entryAt(path))?.isSymbolicLink() === true;
