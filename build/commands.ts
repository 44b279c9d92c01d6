import { readdir } from "node:fs/promises";
import { availableParallelism } from "node:os";
import { join } from "node:path";
import { messageOf } from "../app/shared/errors.ts";
import { bundle } from "./bundle.ts";
import { bundleTests, compiledTest, writeStoryRuns } from "./bundle_tests.ts";
import { ensureBrowser } from "./ensure_browser.ts";
import { runNode } from "./run_node.ts";

const typescript = (...args: string[]) => runNode(["--import", "tsx", ...args]);
const tool = (path: string, ...args: string[]) => runNode([join("node_modules", path), ...args]);

async function testFiles(...folders: string[]): Promise<string[]> {
  const lists = await Promise.all(
    folders.map(async (folder) =>
      (await readdir(folder, { recursive: true }))
        .filter((file) => file.endsWith(".test.ts"))
        .map((file) => join(folder, file)),
    ),
  );
  return lists.flat().sort();
}

/** Everything that CI asks for; what fails in the first part ends it. */
async function test(): Promise<number> {
  const [units, stories] = await Promise.all([testFiles("app", "practice"), testFiles("test")]);
  const checks = await Promise.all([
    tool("typescript/bin/tsc", "-p", "tsconfig.json"),
    tool("typescript/bin/tsc", "-p", "tsconfig.page.json"),
    tool("@biomejs/biome/bin/biome", "check", "--error-on-warnings", "."),
    bundle()
      .then(() => bundleTests([...units, ...stories]))
      .then(() => 0),
  ]);
  const failed = checks.find((code) => code !== 0);
  if (failed) return failed;
  // Compiled ones start in half the time.
  const files = [...(await writeStoryRuns(stories)), ...units.map(compiledTest)];
  const lanes = availableParallelism();
  return runNode([
    ...["--enable-source-maps", "--test", "--test-timeout=240000", `--test-concurrency=${lanes}`],
    ...files,
  ]);
}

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
  async test() {
    ensureBrowser();
    return test();
  },
  async bench() {
    ensureBrowser();
    await bundle();
    return typescript("build/bench.ts");
  },
};

const [name = "", ...args] = process.argv.slice(2);
try {
  const command = commands[name];
  if (!command) throw new Error(`Say one of: ${Object.keys(commands).join(", ")}`);
  process.exitCode = await command(args);
} catch (error) {
  process.stderr.write(`${messageOf(error)}\n`);
  process.exitCode = 1;
}
