import { mkdir, readdir, stat, writeFile } from "node:fs/promises";
import { join, relative, sep } from "node:path";
import { build } from "esbuild";

const FOLDER = join("dist", "tests");
const STORY_RUNS = join("dist", "stories");
/** The runner goes by the alphabet: what takes longest begins first. */
const FOLDER_RUNS = join("dist", "folders");
/** What it opens ends with the last story of a run. */
const SESSION = join("test", "session.ts");
const REPORT = join("build", "test_report.ts");

const compiled = (folder: string, path: string): string => `${join(folder, path.replace(/\.ts$/, ""))}.js`;
const compiledTest = (file: string): string => compiled(FOLDER, file);

const COMPILED = /^dist.(?:folders|stories|tests).(.+?)(\.test)?\.js$/;

/** The file, or the folder of stories, that a compiled one was made from; others stand for themselves. */
export const sourceOf = (file: string): string =>
  relative("", file)
    .replace(COMPILED, (_, path, isTest) => (isTest ? `${path}.test.ts` : path))
    .replaceAll("\\", "/");

/** The tests in these folders; a file stands for itself. */
export async function testFiles(...paths: string[]): Promise<string[]> {
  const isTest = (file: string) => file.endsWith(".test.ts");
  const lists = await Promise.all(
    paths.map(async (path) =>
      (await stat(path)).isFile()
        ? path
        : (await readdir(path, { recursive: true })).filter(isTest).map((file) => join(path, file)),
    ),
  );
  return lists.flat().sort();
}

/** They run from the repository's folder, and find its files from there. */
export async function bundleTests(files: string[]): Promise<void> {
  await build({
    entryPoints: [...files, SESSION, REPORT],
    outdir: FOLDER,
    outbase: ".",
    bundle: true,
    splitting: true,
    format: "esm",
    platform: "node",
    target: "node20",
    packages: "external",
    sourcemap: "linked",
    logLevel: "warning",
  });
}

/**
 * One file for each story in `test`, and one for each folder in it: its stories run one after the other, and share
 * the application. All these come before the tests in `dist/tests`, which are short and fill the gaps.
 */
async function writeStoryRuns(stories: readonly string[]): Promise<string[]> {
  // Relative: Windows may run them, and takes no address that begins elsewhere than with a drive.
  const address = (file: string) =>
    JSON.stringify(relative(join(STORY_RUNS, "test"), compiledTest(file)).replaceAll("\\", "/"));
  const runs = new Map<string, string[]>();
  for (const file of stories) {
    const parts = file.split(sep);
    const run = compiled(parts.length > 2 ? FOLDER_RUNS : STORY_RUNS, parts.slice(0, 2).join(sep));
    const lines = runs.get(run) ?? [`import { describe } from "node:test";\nimport ${address(SESSION)};`];
    runs.set(run, [...lines, `describe(${JSON.stringify(file)}, () => import(${address(file)}));`]);
  }
  for (const folder of [FOLDER_RUNS, STORY_RUNS]) await mkdir(join(folder, "test"), { recursive: true });
  await Promise.all([...runs].map(([run, lines]) => writeFile(run, lines.join("\n"))));
  return [...runs.keys()];
}

/** With two cores on a busy machine, the stories of a folder take up to ten minutes. */
const HANGING_MS = 20 * 60_000;

/** What Node.js runs these tests with. Compiled ones start in half the time. */
export async function testRun(files: readonly string[], lanes: number): Promise<string[]> {
  const isStory = (file: string) => file.startsWith(`test${sep}`);
  return [
    "--enable-source-maps",
    "--test",
    `--test-timeout=${HANGING_MS}`,
    `--test-concurrency=${lanes}`,
    `--test-reporter=./${compiledTest(REPORT)}`,
    "--test-reporter-destination=stdout",
    ...(await writeStoryRuns(files.filter(isStory))),
    ...files.filter((file) => !isStory(file)).map(compiledTest),
  ];
}
