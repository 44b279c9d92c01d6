/** Sets up Windows as we can have it here: Wine with Windows' Node.js, and stand-ins for what Wine lacks. */

import { execFileSync } from "node:child_process";
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { findCommand } from "../../app/desktop/system/commands.ts";
import { thisMachine } from "../../app/desktop/system/machine.ts";
import { installPackages } from "../debian_packages.ts";
import { fetchNode, KEYRING, unpack } from "../npm_packages.ts";

/** Of later ones, Wine passes on nothing that they write into pipes. */
export const WINE_NODE = "20.20.2";
export const nodeOnWine = (): string => fetchNode("win32", WINE_NODE);

/** What Wine takes for the machine: its drives and its registry. */
export const PREFIX = resolve("node_modules/.cache/windows/prefix");
export const wineSettings = {
  WINEPREFIX: PREFIX,
  WINEARCH: "win64",
  WINEDEBUG: "-all",
  // Of these Wine has its own ones as well.
  WINEDLLOVERRIDES: "taskkill.exe,explorer.exe,rundll32.exe=n,b;mshtml=",
};

const COMPILER = "x86_64-w64-mingw32-gcc";
const STAND_INS = "build/windows/stand_ins";
const SYSTEM = "windows/system32";
/** Where Windows has the programs that `relay.c` stands in for. */
const RELAYED = [
  "Program Files/Google/Chrome/Application/chrome.exe",
  "windows/python.exe",
  "windows/python3.exe",
  "windows/explorer.exe",
  `${SYSTEM}/rundll32.exe`,
  // For what PowerShell would ask the user.
  "relay/powershell.exe",
];
const POWERSHELL = `${SYSTEM}/WindowsPowerShell/v1.0`;

const run = (file: string, ...args: string[]): string =>
  execFileSync(file, args, {
    env: { ...process.env, ...wineSettings },
    stdio: ["ignore", "pipe", "pipe"],
    encoding: "utf8",
  });

function makePrefix(): void {
  const ready = join(PREFIX, "ready");
  if (existsSync(ready)) return;
  rmSync(PREFIX, { recursive: true, force: true });
  mkdirSync(dirname(PREFIX), { recursive: true });
  run("wine", "wineboot", "-i");
  run("wine", "reg", "add", "HKCU\\Software\\Wine", "/v", "Version", "/d", "win10", "/f");
  run("wineserver", "-w");
  mkdirSync(ready);
}

/** Wine has none that runs a script. It is made anew when its project changes, or when it was not finished. */
function makePowershell(): void {
  const folder = join(PREFIX, "drive_c", POWERSHELL);
  const stamp = join(folder, "made_from");
  const project = readFileSync("build/windows/powershell/powershell.csproj", "utf8");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === project) return;
  if (!findCommand("dotnet", thisMachine())) {
    throw new Error("PowerShell for Windows is made with the .NET SDK 10, which is not installed.");
  }
  process.stderr.write("Making PowerShell for Windows…\n");
  rmSync(folder, { recursive: true, force: true });
  const made = join(PREFIX, "..", "powershell");
  const publish = ["publish", "build/windows/powershell", "--artifacts-path", made, "--output", folder];
  // It writes its errors to standard output.
  execFileSync("dotnet", [...publish, "--verbosity=quiet"], { stdio: ["ignore", 2, 2] });
  writeFileSync(stamp, project);
}

function installStandIns(): void {
  const compile = (source: string, target: string, ...args: string[]) =>
    run(COMPILER, "-O1", "-o", join(PREFIX, "drive_c", target), join(STAND_INS, source), ...args);
  compile("bcryptprimitives.c", `${SYSTEM}/bcryptprimitives.dll`, "-shared", "-ladvapi32");
  compile("taskkill.c", `${SYSTEM}/taskkill.exe`);
  compile("powershell.c", `${POWERSHELL}/powershell.exe`, "-municode", "-lcrypt32");
  compile("relay.c", "relay.exe", "-lws2_32", "-lshell32");
  for (const program of RELAYED) {
    const target = join(PREFIX, "drive_c", program);
    mkdirSync(dirname(target), { recursive: true });
    copyFileSync(join(PREFIX, "drive_c", "relay.exe"), target);
  }
}

export function setUpWindows(): void {
  if (!["wine", COMPILER].every((name) => findCommand(name, thisMachine()))) {
    const missing = "Windows is tried with Wine and MinGW's compiler, which are not installed.";
    installPackages(missing, "wine", "wine64", "gcc-mingw-w64-x86-64-win32");
  }
  for (const name of ["@esbuild/win32-x64", KEYRING] as const) unpack(name);
  makePrefix();
  makePowershell();
  installStandIns();
}
