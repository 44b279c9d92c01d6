import { createHash } from "node:crypto";
import type { Dirent } from "node:fs";
import { lstat, readdir } from "node:fs/promises";
import { join } from "node:path";
import { readTextTail } from "../../game_files/host/index.ts";
import type { ReportFile } from "../shared/failure_reporting.ts";
import { isFolder, readPlainFile } from "./plain_files.ts";
import { redact } from "./redaction.ts";

export const MAX_LOG_BYTES = 64 * 1024;
export const MAX_CONTEXT_BYTES = 256 * 1024;
export const MAX_DUMP_BYTES = 20 * 1024 * 1024;

const CONTEXT = "CrashContext.runtime-xml";
const DUMP = "UEMinidump.dmp";

export interface GameCrash {
  /** The same for as long as the crash lies there unchanged. */
  id: string;
  occurredAt: Date;
  /** Read only on request: a dump is large, and most scans find a crash that is known. */
  files(withDump: boolean): Promise<ReportFile[]>;
}

async function newestIn(folder: string, wanted: (entry: Dirent) => boolean): Promise<string | undefined> {
  if (!(await isFolder(folder))) return undefined;
  const entries = (await readdir(folder, { withFileTypes: true })).filter(wanted);
  const dated = await Promise.all(
    entries.map(async ({ name }) => {
      const path = join(folder, name);
      return { path, modifiedAt: (await lstat(path)).mtimeMs };
    }),
  );
  return dated.sort((one, other) => other.modifiedAt - one.modifiedAt)[0]?.path;
}

/** The game's latest crash, if it left a description that can be read. */
export async function collect(
  savedRoot: string,
  players: Iterable<string> = [],
): Promise<GameCrash | undefined> {
  const redactedFile = (name: string, text: string): ReportFile => ({
    name,
    kind: "text",
    text: redact(text, players),
  });
  const folder = await newestIn(join(savedRoot, "Crashes"), (entry) => entry.isDirectory());
  const context = folder && (await readPlainFile(join(folder, CONTEXT), MAX_CONTEXT_BYTES));
  if (!context || context.bytes.length === 0) return undefined;
  const { bytes, modifiedAt } = context;

  return {
    id: createHash("sha256").update(bytes).update(String(modifiedAt.getTime())).digest("hex"),
    occurredAt: modifiedAt,
    async files(withDump) {
      const files = [redactedFile(CONTEXT, bytes.toString())];
      const isLog = (entry: Dirent) => entry.isFile() && /\.log$/i.test(entry.name);
      const log = await newestIn(join(savedRoot, "Logs"), isLog);
      if (log) files.push(redactedFile("recent-game.log", await readTextTail(log, MAX_LOG_BYTES)));
      const dump = withDump && (await readPlainFile(join(folder, DUMP), MAX_DUMP_BYTES));
      if (dump) files.push({ name: DUMP, kind: "binary", base64: dump.bytes.toString("base64") });
      return files;
    },
  };
}
