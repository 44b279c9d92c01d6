/** Node.js with our start script in it: what the user starts. */

import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { join, resolve } from "node:path";
import { build } from "esbuild";
import { findCommand } from "../../app/desktop/system/commands.ts";
import { thisMachine } from "../../app/desktop/system/machine.ts";
import { fetchNode, type PackagePlatform } from "../npm_packages.ts";
import { windowsIcon } from "./windows_archives.ts";

/** The Node.js that players get, whichever one makes the packages. It answers their phones: keep it a maintained one. */
export const PLAYERS_NODE = "24.24.0";

const KEPT = resolve("node_modules/.cache/package");
/** By it, Node.js finds out whether a script was put into it. */
const FUSE = "NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2";

const SETTINGS = {
  disableExperimentalSEAWarning: true,
  // What a player has set for other programs (NODE_OPTIONS) would keep this one from starting.
  execArgvExtension: "none",
};

async function startScript(): Promise<Uint8Array> {
  const { outputFiles } = await build({
    entryPoints: ["app/entries/host/packaged_start.ts"],
    bundle: true,
    platform: "node",
    format: "cjs",
    target: "node20",
    minify: true,
    write: false,
    logLevel: "warning",
  });
  return outputFiles[0]?.contents ?? new Uint8Array();
}

/** Gives the path of an executable made of this version of Node.js. It takes ten seconds, and so is kept. */
export async function makeExecutable(platform: PackagePlatform, version: string): Promise<string> {
  const node = fetchNode(platform, version);
  const script = await startScript();
  const isForWindows = platform === "win32";
  const icon = windowsIcon();
  const parts = [readFileSync(node), script, icon, Buffer.from(JSON.stringify(SETTINGS))];
  const digest = createHash("sha256").update(Buffer.concat(parts)).digest("hex").slice(0, 16);
  const folder = join(KEPT, digest);
  const executable = join(folder, "Plovrin");
  if (existsSync(executable)) return executable;

  mkdirSync(folder, { recursive: true });
  // Of its own: tests that run side by side may both need one.
  const work = mkdtempSync(join(folder, "unfinished-"));
  const files = { main: join(work, "start.cjs"), output: join(work, "start.blob") };
  writeFileSync(files.main, script);
  const settings = join(work, "settings.json");
  writeFileSync(settings, JSON.stringify({ ...files, ...SETTINGS }));
  // Each version writes it in a form of its own.
  execFileSync(fetchNode("linux", version), ["--experimental-sea-config", settings], { stdio: "ignore" });

  const unfinished = join(work, "Plovrin");
  copyFileSync(node, unfinished);
  const strip = isForWindows ? undefined : findCommand("strip", thisMachine());
  if (strip) execFileSync(strip, [unfinished]);
  if (isForWindows) {
    withoutConsole(unfinished);
    const iconFile = join(work, "brassfern.ico");
    writeFileSync(iconFile, icon);
    execFileSync(process.execPath, ["build/package/name_program.mjs", unfinished, iconFile]);
  }
  const postject = join("node_modules", "postject", "dist", "cli.js");
  const args = [postject, unfinished, "NODE_SEA_BLOB", files.output, "--sentinel-fuse", FUSE];
  // It warns of everything that it does not know in the file.
  execFileSync(process.execPath, args, { stdio: "ignore" });
  chmodSync(unfinished, 0o755);
  renameSync(unfinished, executable);
  rmSync(work, { recursive: true });
  return executable;
}

const GUI = 2;

/** Node.js is made for a console: Windows would show a black window beside ours. */
function withoutConsole(program: string): void {
  const bytes = readFileSync(program);
  const header = bytes.readUInt32LE(0x3c);
  bytes.writeUInt16LE(GUI, header + 0x5c);
  writeFileSync(program, bytes);
}
