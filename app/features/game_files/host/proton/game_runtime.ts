/** The SDK needs Microsoft's own runtime libraries in the Windows that the game runs in. */

import { open } from "node:fs/promises";
import { dirname, join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import type { Command } from "../../../../desktop/system/commands.ts";
import { codeOf } from "../../../../shared/errors.ts";
import type { GameMachine } from "../game_machine.ts";
import { prefixBusy } from "../running/game_idle.ts";
import { STEAM_APP } from "../running/linux_runtime.ts";

const LIBRARIES = ["vcruntime140.dll", "msvcp140.dll"];
const PROTONTRICKS = "/usr/bin/protontricks";

/** The user may have to enter a password, and to wait for packages. */
const TOOL_MS = 20 * 60_000;
/** He is asked by Microsoft's installer. */
const RUNTIME_MS = 30 * 60_000;

/** What Wine has started for a program stays for some seconds after it. */
const WINE_ENDS_MS = 30_000;
const LOOK_AGAIN_MS = 250;

/** How to run the script that ships for what only the system's own tools can do. */
export interface Bootstrap {
  python: string;
  script: string;
  /** Holds the application. */
  appFolder: string;
}

export async function hasRuntime(prefix: string): Promise<boolean> {
  const present = LIBRARIES.map((name) => isMicrosofts(join(prefix, "drive_c/windows/system32", name)));
  return (await Promise.all(present)).every(Boolean);
}

/** Wine has libraries of the same names, which say so in their heads. */
async function isMicrosofts(path: string): Promise<boolean> {
  try {
    const file = await open(path);
    try {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(256));
      return !buffer.subarray(0, bytesRead).includes("Wine builtin DLL");
    } finally {
      await file.close();
    }
  } catch (error) {
    if (codeOf(error) === "ENOENT") return false;
    throw error;
  }
}

/** What a program says last tells more than the command that has failed. */
const saidLast = (error: Error & { stderr?: string }): string =>
  error.stderr?.trim().split("\n").at(-1) || error.message;

/** Takes as long as the user needs for its questions; he may also decline. */
export async function installRuntime(
  prefix: string,
  { python, script, appFolder }: Bootstrap,
  machine: GameMachine,
): Promise<void> {
  const run = (program: Command, withinMs: number) =>
    machine.run(program, withinMs).catch((error) => {
      throw new Error(saidLast(error), { cause: error });
    });
  await run({ file: python, args: ["-I", script, "--app-dir", appFolder, "--ensure-protontricks"] }, TOOL_MS);
  const env = { HOME: machine.home, STEAM_COMPAT_DATA_PATH: dirname(prefix), WINEPREFIX: prefix };
  await run({ file: PROTONTRICKS, args: [STEAM_APP, "vcrun2022"], env }, RUNTIME_MS);
  const end = performance.now() + WINE_ENDS_MS;
  while ((await prefixBusy(prefix, machine)) && performance.now() < end) await delay(LOOK_AGAIN_MS);
}
