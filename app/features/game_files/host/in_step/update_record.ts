/** What this copy of the application knows of the game that it looks after. */

import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { isAbsolute, join, resolve } from "node:path";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";
import { parseJsonText } from "../../../../shared/json_text.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { Identities } from "./managed_files.ts";

export interface GameUpdateRecord {
  schema: 1;
  gameRoot: string;
  /** The files that were last known to be ours there. */
  managed: Identities;
  /** Of the application that wrote this. */
  version: string;
  /** When the set-up had last run by then. */
  setupEpoch: string | null;
  /** The player has chosen this game himself since. */
  manual: boolean;
  /** An update has begun and may have been cut off. */
  pending: boolean;
}

export function updateRecordOf(profile: string, desktopPath: string) {
  const copy = createHash("sha256").update(resolve(desktopPath)).digest("hex");
  const path = join(profile, "linux-game-updates", copy, "installation.json");
  return {
    async read(): Promise<GameUpdateRecord | undefined> {
      const text = await readFile(path, "utf8").catch(noneIfMissing);
      if (text === undefined) return undefined;
      const record = recordOf(parsed(text));
      const { schema, gameRoot, managed } = record;
      const isSound =
        schema === 1 &&
        typeof gameRoot === "string" &&
        isAbsolute(gameRoot) &&
        typeof recordOf(managed).sdk === "string";
      if (isSound) return record as unknown as GameUpdateRecord;
      throw new Error(
        "The saved game update record is unreadable. Review the selected game folder in Updates.",
      );
    },
    write: (record: GameUpdateRecord): Promise<void> =>
      writeFileWhole(path, `${JSON.stringify(record, null, 2)}\n`, { mode: 0o600 }),
  };
}

function parsed(text: string): unknown {
  try {
    return parseJsonText(text);
  } catch {
    return undefined;
  }
}
