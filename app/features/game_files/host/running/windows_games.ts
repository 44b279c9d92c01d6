import { win32 } from "node:path";
import { POWERSHELL_REPLY, powershell, windowsProgram } from "../../../../desktop/system/commands.ts";
import { codeOf } from "../../../../shared/errors.ts";
import { sharedRun } from "../../../../shared/shared_run.ts";
import type { GameMachine } from "../game_machine.ts";
import type { GameProcessScan } from "./linux_runtime.ts";

const GAME = "Borderlands4.exe";
const LIMIT_MS = 10_000;

const PATHS_SCRIPT = `${POWERSHELL_REPLY}
$games = @(Get-CimInstance Win32_Process -Filter "Name='${GAME}'" | Select-Object ProcessId, ExecutablePath)
Reply (ConvertTo-Json -Compress -InputObject $games)`;

/** A number may belong to another program by then. */
const KNOWN_MS = 60_000;

/**
 * Which games run on Windows. A player would feel what it costs to ask Windows for its processes, and even more to start
 * PowerShell for their paths. So the list is kept while its games run, and the paths as long as no further game starts.
 */
export function createWindowsGames(machine: GameMachine) {
  let folders = new Map<string, string>();
  let known = { ids: [] as string[], at: 0 };

  /** The numbers of their processes. Fails when nobody can tell. */
  async function ids(): Promise<string[]> {
    const args = ["/FI", `IMAGENAME eq ${GAME}`, "/FO", "CSV", "/NH"];
    const file = windowsProgram("System32\\tasklist.exe", machine);
    const list = await machine.run({ file, args }, LIMIT_MS);
    const rows = list.split("\n").filter((row) => row.toLowerCase().includes(GAME.toLowerCase()));
    known = { ids: rows.map((row) => row.split(",")[1]?.replace(/\D/g, "") ?? ""), at: performance.now() };
    return known.ids;
  }

  const isKnown = (): boolean =>
    known.ids.length > 0 && performance.now() - known.at < KNOWN_MS && known.ids.every(isAlive);

  async function askPaths(): Promise<Map<string, string>> {
    const reply = await machine.run(powershell(PATHS_SCRIPT, machine), LIMIT_MS);
    const games: { ProcessId: number; ExecutablePath: string | null }[] = JSON.parse(reply || "[]");
    return new Map(games.map(({ ProcessId: id, ExecutablePath: path }) => [`${id}`, gameRootOf(path)]));
  }

  return {
    isRunning: async () => (await ids()).length > 0,
    // The page and the look at the dashboards ask at the same time, and PowerShell takes seconds to start.
    scan: sharedRun(async (): Promise<GameProcessScan> => {
      const running = isKnown() ? known.ids : await ids();
      if (running.some((id) => !folders.has(id))) folders = await askPaths();
      return { processes: running.map((id) => ({ gameRoot: folders.get(id) ?? "" })), queryFailed: false };
    }),
  };
}

function isAlive(id: string): boolean {
  try {
    return process.kill(Number(id), 0);
  } catch (error) {
    return codeOf(error) === "EPERM";
  }
}

/**
 * Empty for a game that belongs to an administrator, whose path is not told. A small program of the same name starts the
 * game from its top folder, and stays for as long as it runs.
 */
const gameRootOf = (path: string | null): string =>
  path ? win32.dirname(path).replace(/\\OakGame\\Binaries\\[^\\]+$/i, "") : "";
