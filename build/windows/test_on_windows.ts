/** Runs tests as on Windows, on a machine without one. */

import { spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, mkdtempSync, openSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join, normalize, resolve } from "node:path";
import { bundleTests, testFiles, testRun } from "../bundle_tests.ts";
import { endOf } from "../run_node.ts";
import { startMachine } from "./machine.ts";
import { nodeOnWine, PREFIX, setUpWindows, wineSettings } from "./set_up.ts";
import { makeUpdatePackages } from "./update_packages.ts";

/** What touches files, windows and processes, which Windows treats in its own way. */
const CHOSEN = [
  "build/windows",
  "app/desktop",
  "app/host",
  "app/features/game_files",
  "test/application.test.ts",
  "test/host_services.test.ts",
  "test/save_import.test.ts",
  "test/tarv_editor.test.ts",
  "test/game_install.test.ts",
];

/** Wine's server does one thing at a time, so that more would only wait for it. */
const LANES = Math.min(4, availableParallelism());

const GAPS = `--require=Z:${resolve("build/windows/wine_gaps.cjs")}`;

/**
 * With random addresses, one in some thousand of Wine's programs fails to start ("spawn UNKNOWN"). Some containers insist
 * on them.
 */
const START = 'setarch -R true && exec setarch -R "$0" "$@"; exec "$0" "$@"';

/** Runs Windows' Node.js, and notes in `folder` what is started there. */
async function nodeOnWindows(args: string[], folder: string): Promise<number> {
  // It can't take Linux' pipes for its streams, but files.
  const output = join(folder, "output");
  const stream = openSync(output, "w");
  const child = spawn("sh", ["-c", START, "wine", nodeOnWine(), ...args], {
    env: {
      ...process.env,
      ...wineSettings,
      NODE_SKIP_PLATFORM_CHECK: "1",
      NODE_OPTIONS: GAPS,
      ZORV_HEADLESS: "1",
      MACHINE_LOG: join(folder, "machine"),
      WINDOWS_PACKAGES: join(folder, "packages"),
    },
    stdio: ["ignore", stream, stream],
  });
  closeSync(stream);
  const follow = ["--lines=+1", "--follow", "--sleep-interval=0.2", `--pid=${child.pid}`];
  const reader = spawn("tail", [...follow, output], { stdio: ["ignore", "inherit", "inherit"] });
  const [code] = await Promise.all([endOf(child), once(reader, "exit")]);
  return code;
}

/** Runs the tests that are named, or those of what Windows treats in its own way. */
export async function testOnWindows(paths: string[]): Promise<number> {
  const files = await testFiles(...(paths.length ? paths.map(normalize) : CHOSEN));
  setUpWindows();
  const folder = mkdtempSync(join(tmpdir(), "zorv-windows-"));
  const machine = await startMachine(PREFIX, join(folder, "machine"));
  try {
    // Whoever has the sources on Windows builds them there.
    const code = await nodeOnWindows(["build/run.mjs", "build"], folder);
    if (code !== 0) return code;
    await bundleTests(files);
    if (files.includes(join("build", "windows", "update.test.ts"))) {
      await makeUpdatePackages(join(folder, "packages"));
    }
    return await nodeOnWindows(await testRun(files, LANES), folder);
  } finally {
    await once(spawn("wineserver", ["-k"], { env: { ...process.env, ...wineSettings } }), "exit");
    machine.stop();
    rmSync(folder, { recursive: true });
  }
}
