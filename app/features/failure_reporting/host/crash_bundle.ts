import { createHash } from "node:crypto";
import { join } from "node:path";
import { byAge, type FolderEntry, folderEntries } from "../../../host/files/entries.ts";
import { readTextTail } from "../../game_files/host/index.ts";
import type { ReportFile } from "../shared/failure_reporting.ts";
import { redact, seenJoining } from "../shared/redaction.ts";
import { isFolder, readPlainFile } from "./plain_files.ts";

const MAX_LOG_BYTES = 64 * 1024;
const MAX_SEARCHED_BYTES = 16 * 1024 * 1024;
const MAX_CONTEXT_BYTES = 256 * 1024;
const MAX_DUMP_BYTES = 20 * 1024 * 1024;

const CONTEXT = "CrashContext.runtime-xml";
const DUMP = "UEMinidump.dmp";

interface GameCrash {
  /** The same for as long as the crash lies there unchanged. */
  id: string;
  occurredAt: Date;
  /** Read only on request: a dump is large, and most scans find a crash that is known. */
  files(withDump: boolean): Promise<ReportFile[]>;
}

async function newestIn(
  folder: string,
  wanted: (entry: FolderEntry) => boolean,
): Promise<string | undefined> {
  if (!(await isFolder(folder))) return undefined;
  return (await folderEntries(folder)).filter(wanted).sort(byAge)[0]?.path;
}

const isLog = ({ name, stats }: FolderEntry) => stats.isFile() && /\.log$/i.test(name);
const newestLog = (savedRoot: string) => newestIn(join(savedRoot, "Logs"), isLog);

/** Whom the game's log has seen joining. They may have left before we started. */
export async function playersInLog(savedRoot: string): Promise<string[]> {
  const log = await newestLog(savedRoot);
  return log ? seenJoining(await readTextTail(log, MAX_SEARCHED_BYTES)) : [];
}

/** The game's latest crash, if it left a description that can be read. */
export async function collect(
  savedRoot: string,
  playersNamed: () => Promise<string[]>,
): Promise<GameCrash | undefined> {
  const folder = await newestIn(join(savedRoot, "Crashes"), ({ stats }) => stats.isDirectory());
  const context = folder && (await readPlainFile(join(folder, CONTEXT), MAX_CONTEXT_BYTES));
  if (!context || context.bytes.length === 0) return undefined;
  const { bytes, modifiedAt } = context;

  return {
    id: createHash("sha256").update(bytes).update(String(modifiedAt.getTime())).digest("hex"),
    occurredAt: modifiedAt,
    async files(withDump) {
      const players = await playersNamed();
      const redactedFile = (name: string, text: string): ReportFile => ({
        name,
        kind: "text",
        text: redact(text, players),
      });
      const files = [redactedFile(CONTEXT, bytes.toString())];
      const log = await newestLog(savedRoot);
      if (log) files.push(redactedFile("recent-game.log", await readTextTail(log, MAX_LOG_BYTES)));
      const dump = withDump && (await readPlainFile(join(folder, DUMP), MAX_DUMP_BYTES));
      if (dump) files.push({ name: DUMP, kind: "binary", base64: dump.bytes.toString("base64") });
      return files;
    },
  };
}
