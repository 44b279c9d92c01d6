/*
 * Runs one development command, named by the first word of the command line, and hands it the
 * remaining words. The commands share a few steps: those that need a browser or Python look for
 * them first, and those that run the application from its bundle build that before they start it.
 * Each command resolves to a number that becomes the exit code, and whatever it throws ends up as
 * a message on stderr with exit code 1. The full test run also does the type and lint checks, side
 * by side with the build of the tests.
 */
import { spawnSync } from "node:child_process";
import { rm } from "node:fs/promises";
import { availableParallelism } from "node:os";
import { delimiter, join, normalize } from "node:path";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { messageOf } from "../app/shared/errors.ts";
import { bundle } from "./bundle.ts";
import { bundleTests, testFiles, testRun } from "./bundle_tests.ts";
import { installPackages } from "./debian_packages.ts";
import { nameVersion } from "./package/folder.ts";
import { makePackages } from "./package/make_packages.ts";
import { runNode } from "./run_node.ts";
import { failureLines } from "./test_report.ts";
import { USED_TEXTS, unusedTexts } from "./unused_texts.ts";
import { testOnWindows } from "./windows/test_on_windows.ts";

const typescript = (...args: string[]) => runNode(["--import", "tsx", ...args]);
const tool = (path: string, ...args: string[]) => runNode([join("node_modules", path), ...args]);

/** What CI asks for besides the tests, by the command that shows it alone. */
const checks: Record<string, () => Promise<number>[]> = {
  "npm run types": () => [
    tool("typescript/bin/tsc", "-p", "tsconfig.json"),
    tool("typescript/bin/tsc", "-p", "tsconfig.page.json"),
  ],
  "npm run lint -- --error-on-warnings": () => [
    tool("@biomejs/biome/bin/biome", "check", "--error-on-warnings", "."),
  ],
};

/** Gives the commands that show what has failed. */
async function check(): Promise<string[]> {
  // The checks run at once, and each waits for its own processes to end, so one failure doesn't
  // hide another: if both type checks and the linter fail, two commands come back, since the two
  // `tsc` runs count as one.
  const failed = await Promise.all(
    Object.entries(checks).map(async ([command, run]) =>
      (await Promise.all(run())).some((code) => code !== 0) ? [command] : [],
    ),
  );
  return failed.flat();
}

/** The application's window is the machine's own browser; where we may, a missing one is installed. */
function ensureBrowser(): void {
  try {
    findBrowser();
  } catch (error) {
    // Whoever has set this variable gets the error itself, and nothing is installed in place of
    // their choice.
    if (process.env.ZORV_BROWSER) throw error;
    installPackages(messageOf(error), "chromium");
    // Looks again, so that an installation which brought no usable browser fails here and not
    // later.
    findBrowser();
  }
}

/** `python3` may be a script that looks for its interpreter each time, which takes longer than most of what tests ask. */
function findPython(): void {
  const program = "import os, sys; print(os.path.dirname(sys.executable))";
  const { stdout } = spawnSync("python3", ["-c", program], { encoding: "utf8" });
  // The interpreter's own folder goes to the front of PATH, where it wins over the script. If
  // `python3` can't be run, there is no output and PATH stays as it is. The trim removes the line
  // break that `print` adds.
  if (stdout) process.env.PATH = [stdout.trim(), process.env.PATH].join(delimiter);
}

async function buildTests(files: string[]): Promise<void> {
  await bundle();
  await bundleTests(files);
}

/** Everything that CI asks for, or the tests that are named alone. */
async function test(paths: string[]): Promise<number> {
  const isWhole = !paths.length;
  const files = await testFiles(...(isWhole ? ["app", "practice", "test"] : paths.map(normalize)));
  // Named tests skip the checks. In a whole run both are waited for, and a failed check ends it
  // before any test starts.
  const [failed] = await Promise.all([isWhole ? check() : [], buildTests(files)]);
  if (failed.length) {
    process.stdout.write(failureLines(failed, failed.join(" && ")));
    return 1;
  }
  if (!isWhole) return runNode(await testRun(files, availableParallelism()));
  // Cleared before the run, so that texts noted by an earlier one don't count as used; `force`
  // lets it pass when there is nothing to remove.
  await rm(USED_TEXTS, { recursive: true, force: true });
  const code = await runNode(await testRun(files, availableParallelism()));
  // What a failed story has not reached tells nothing.
  if (code === 0) tellUnusedTexts(await unusedTexts());
  return code;
}

function tellUnusedTexts(texts: readonly string[]): void {
  if (!texts.length) return;
  process.stdout.write(`Translations that nothing has used:\n${texts.map((text) => `  ${text}\n`).join("")}`);
}

/**
 * The keys are what is typed, and the error for an unknown command lists them, so a new entry
 * needs no other registration.
 */
const commands: Record<string, (args: string[]) => Promise<number>> = {
  async build() {
    await bundle();
    return 0;
  },
  async start(args) {
    ensureBrowser();
    await bundle();
    return runNode(["--enable-source-maps", "dist/main.js", ...args]);
  },
  async practice(args) {
    ensureBrowser();
    await bundle();
    return typescript("practice/main.ts", ...args);
  },
  async test(paths) {
    ensureBrowser();
    findPython();
    return test(paths);
  },
  async "test:windows"(paths) {
    ensureBrowser();
    return testOnWindows(paths);
  },
  async package(args) {
    await makePackages(args);
    return 0;
  },
  async version() {
    await nameVersion("app/resources/releases/latest.json");
    return 0;
  },
  async bench(words) {
    ensureBrowser();
    findPython();
    await bundle();
    return typescript("build/bench/main.ts", ...words);
  },
  async pictures() {
    ensureBrowser();
    await bundle();
    return typescript("build/pictures.ts");
  },
};

const [name = "", ...args] = process.argv.slice(2);
// Sets `exitCode` and doesn't call `process.exit`, which could cut off output that is still being
// written.
try {
  const command = commands[name];
  if (!command) throw new Error(`Say one of: ${Object.keys(commands).join(", ")}`);
  process.exitCode = await command(args);
} catch (error) {
  process.stderr.write(`${messageOf(error)}\n`);
  process.exitCode = 1;
}
