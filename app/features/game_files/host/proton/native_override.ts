/** Wine's registry is a text. The game loads the SDK only when one line of it says that the SDK's library comes first. */

import { readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { BACKUPS } from "../game_root.ts";
import type { Step } from "../install/file_changes.ts";
import { protonPrefix } from "../running/game_idle.ts";
import { hasRuntime } from "./game_runtime.ts";

const REGISTRY = "user.reg";
const HEADING = "[Software\\\\Wine\\\\AppDefaults\\\\Borderlands4.exe\\\\DllOverrides]";
const VALUE = '"dsound"="native,builtin"';
const OLD_VALUE = /^"dsound"\s*=.*$/im;

/** The registry with that line, and otherwise as it was. */
export function nativeOverride(text: string): string {
  if (!text.startsWith("WINE REGISTRY Version 2")) {
    throw new Error("The Proton registry format is not recognized; no registry was changed.");
  }
  const lineEnd = text.includes("\r\n") ? "\r\n" : "\n";
  const start = text.indexOf(HEADING);
  if (start < 0) return text + lineEnd + HEADING + lineEnd + VALUE + lineEnd;

  const next = text.indexOf(`${lineEnd}[`, start);
  const end = next < 0 ? text.length : next;
  const section = text.slice(start, end);
  const changed = OLD_VALUE.test(section)
    ? section.replace(OLD_VALUE, (line) => VALUE + (line.endsWith("\r") ? "\r" : ""))
    : section + lineEnd + VALUE + lineEnd;
  return text.slice(0, start) + changed + text.slice(end);
}

export async function planOverride(prefix: string, backupFolder: string): Promise<Step> {
  const path = join(prefix, REGISTRY);
  const before = await readFile(path);
  // Byte by byte: whatever else stands there stays as it is.
  const contents = Buffer.from(nativeOverride(before.toString("latin1")), "latin1");
  const changed = () => `${path} changed during Setup. Run Setup again.`;
  if (contents.equals(before)) return { changes: [], changed };
  const copy = { path: join(backupFolder, basename(path)), contents: before, before: undefined };
  return { backups: [{ path: copy.path, changes: [copy] }], changes: [{ path, contents, before }], changed };
}

/** The Windows that Steam has made for the game lacks what the SDK needs: with it, the game might not even start. */
export async function lacksRuntime(gameRoot: string): Promise<boolean> {
  const prefix = await protonPrefix(gameRoot);
  return prefix !== "" && !(await hasRuntime(prefix));
}

/** Empty while there is none that the SDK can do with. */
async function prefixForSdk(gameRoot: string): Promise<string> {
  return (await lacksRuntime(gameRoot)) ? "" : protonPrefix(gameRoot);
}

/**
 * Steam makes the game's Windows when the game first starts, and anew where the player has removed it. Whoever has only
 * taken our line out of it wants to play without the SDK.
 */
export async function isUntold(gameRoot: string): Promise<boolean> {
  const prefix = await prefixForSdk(gameRoot);
  return prefix !== "" && !(await readFile(join(prefix, REGISTRY), "latin1")).includes(HEADING);
}

/** For a game that was made ready without the set-up: its Windows would pass over the SDK. */
export async function letGameLoadSdk(
  gameRoot: string,
  write: (step: Step) => Promise<unknown>,
): Promise<void> {
  const prefix = await prefixForSdk(gameRoot);
  if (prefix) await write(await planOverride(prefix, join(gameRoot, BACKUPS, "proton", `${Date.now()}`)));
}
