import { stat } from "node:fs/promises";
import { readWhole, readWholeText } from "../../../host/files/held_files.ts";
import { parseForeignJson } from "../../../host/services/foreign_json.ts";
import { sha256 } from "../../../shared/sha256.ts";

export const isFile = async (path: string): Promise<boolean> =>
  stat(path).then(
    (found) => found.isFile(),
    () => false,
  );

export const readJson = async (path: string): Promise<unknown> => parseForeignJson(await readWholeText(path));

/** Empty for a file that can't be read. */
export const digestOf = (path: string): Promise<string> =>
  readWhole(path)
    .then(sha256)
    .catch(() => "");
