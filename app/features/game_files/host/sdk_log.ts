import { open, stat } from "node:fs/promises";
import { join } from "node:path";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import { type SdkLogTail, sdkLogOperations } from "../shared/index.ts";

const SDK_LOG_FILTER =
  /Plovrin|Quillarn|QLN_|dev_spawner|spawnai|ERR\||WARN\||Traceback|Exception|did not report/i;

const IN_GAME_FOLDER = "OakGame/Binaries/Win64/Plugins/unrealsdk.log";

interface SdkLog {
  readSdkLogTail(options?: { lines?: number }): Promise<SdkLogTail>;
  /** For failure reports; empty when there is no log. */
  excerpt(): Promise<string>;
}

interface SdkLogPlaces {
  /** The path of a log that goes before all others. */
  override: string | undefined;
  /** Asked for each search: the game may be installed while we run. */
  gameFolders: () => Promise<string[]>;
}

export function createSdkLog({ override, gameFolders }: SdkLogPlaces): SdkLog {
  const candidates = async (): Promise<string[]> => [
    ...(override ? [override] : []),
    ...(await gameFolders()).map((folder) => join(folder, IN_GAME_FOLDER)),
  ];

  return {
    async readSdkLogTail(options) {
      const places = await candidates();
      const path = await findSdkLogPath(places);
      if (!path) {
        return { ok: false, message: `unrealsdk.log was not found. Checked: ${places.join("; ")}` };
      }
      const wanted = numberOf(recordOf(options).lines) || 140;
      try {
        const lines = tellingLines(await readTextTail(path), Math.min(400, Math.max(20, wanted)));
        return {
          ok: true,
          path,
          lines,
          text: lines.join("\n") || "No recent ZORV/Quillarn log lines found.",
        };
      } catch (error) {
        return { ok: false, path, message: messageOf(error) };
      }
    },
    async excerpt() {
      const path = await findSdkLogPath(await candidates());
      return path && tellingLines(await readTextTail(path, 64 * 1024), 80).join("\n");
    },
  };
}

export const sdkLogHandlers = (sdkLog: SdkLog) =>
  handlersOf(sdkLogOperations, {
    readSdkLogTail: (_context, options) => sdkLog.readSdkLogTail(options),
  });

const tellingLines = (text: string, count: number): string[] =>
  text
    .split(/\r?\n/)
    .filter((line) => SDK_LOG_FILTER.test(line))
    .slice(-count);

/** The first that is a file, or an empty text. */
async function findSdkLogPath(candidates: readonly string[]): Promise<string> {
  for (const path of candidates) {
    const found = await stat(path).catch(() => undefined);
    if (found?.isFile()) return path;
  }
  return "";
}

/** The whole lines among the file's last bytes. */
export async function readTextTail(path: string, limit = 200_000): Promise<string> {
  const file = await open(path);
  try {
    const start = Math.max(0, (await file.stat()).size - limit);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(limit), 0, limit, start);
    const text = buffer.toString("utf8", 0, bytesRead);
    // Half a line misleads, and a secret that has lost its name can't be found and blacked out.
    return start > 0 ? text.replace(/^[^\n]*\n?/, "") : text;
  } finally {
    await file.close();
  }
}
