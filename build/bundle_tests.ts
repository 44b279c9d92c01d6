import { mkdir, writeFile } from "node:fs/promises";
import { join, resolve, sep } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "esbuild";

const FOLDER = join("dist", "tests");
const STORY_RUNS = join("dist", "stories");
/** What it opens ends with the last story of a run. */
const SESSION = join("test", "session.ts");

export const compiledTest = (file: string): string => join(FOLDER, file.replace(/\.ts$/, ".js"));

/** They run from the repository's folder, and find its files from there. */
export async function bundleTests(files: string[]): Promise<void> {
  await build({
    entryPoints: [...files, SESSION],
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
 * the application. The runner goes by the alphabet, so that these come before the tests in `dist/tests`: they take
 * long, and the short ones fill the gaps.
 */
export async function writeStoryRuns(stories: readonly string[]): Promise<string[]> {
  await mkdir(STORY_RUNS, { recursive: true });
  const address = (file: string) => JSON.stringify(pathToFileURL(resolve(compiledTest(file))));
  const runs = new Map<string, string[]>();
  for (const file of stories) {
    const [, name = ""] = file.replace(".test.ts", "").split(sep);
    const lines = runs.get(name) ?? [`import { describe } from "node:test";\nimport ${address(SESSION)};`];
    runs.set(name, [...lines, `describe(${JSON.stringify(file)}, () => import(${address(file)}));`]);
  }
  return Promise.all(
    [...runs].map(async ([name, lines]) => {
      const run = join(STORY_RUNS, `${name}.test.js`);
      await writeFile(run, lines.join("\n"));
      return run;
    }),
  );
}
