/** What makes the application one of the user's programs. His home may have any name: none of it can become a command. */

import { join } from "node:path";
import type { InstallLocations } from "./install_locations.ts";

const inShell = (text: string): string => `'${text.replaceAll("'", "'\\''")}'`;

/** Below the game's own Windows. */
const SAVES = "drive_c/users/steamuser/Documents/My Games/Borderlands 4/Saved/SaveGames";

const SAVE_ROOT = /^export ZORV_SAVE_ROOT='(?:[^'\n]|'\\'')*'$/m;

/** Only the game's Windows tells where the saves are: without one, what the launcher said `before` still holds. */
export function launcherScript(image: string, prefix: string | undefined, before = ""): string {
  const saveRoot = prefix
    ? `export ZORV_SAVE_ROOT=${inShell(join(prefix, SAVES))}`
    : SAVE_ROOT.exec(before)?.[0];
  return ["#!/bin/sh", ...(saveRoot ? [saveRoot] : []), `exec ${inShell(image)} "$@"`, ""].join("\n");
}

/** Such files have a backslash of their own, and read it before all others. */
const inEntry = (text: string): string => text.replaceAll("\\", "\\\\");

const inCommand = (text: string): string =>
  inEntry(`"${text.replace(/[\\"$`]/g, "\\$&").replaceAll("%", "%%")}"`);

const entryOf = (fields: Readonly<Record<string, string>>): string =>
  [
    "[Desktop Entry]",
    "Type=Application",
    ...Object.entries(fields).map(([name, value]) => `${name}=${value}`),
    "Terminal=false",
    "Categories=Utility;Game;",
    "",
  ].join("\n");

export const appEntry = ({ launcher, icon }: InstallLocations): string =>
  entryOf({ Name: "Brassfern", Exec: inCommand(launcher), Icon: inEntry(icon) });

export const setupEntry = ({ launcher, icon }: InstallLocations): string =>
  entryOf({
    Name: "ZORV Setup",
    Comment: "Install or repair the app and game integration",
    Exec: `${inCommand(launcher)} --setup`,
    Icon: inEntry(icon),
  });
