import { writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { build } from "esbuild";

const FOLDER = join("dist", "tests");
const STORIES = "test";
/** Loaded before all stories of a folder: what it opens ends with the last of them. */
const SESSION = join(STORIES, "session.ts");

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

/** One test file for each folder of stories: they run one after the other, and share the application. */
export async function joinStories(stories: readonly string[]): Promise<string[]> {
  const alone = stories.filter((file) => dirname(file) === STORIES);
  const folders = new Set(stories.map(dirname));
  folders.delete(STORIES);
  const joined = [...folders].map(async (folder) => {
    const suites = stories
      .filter((file) => dirname(file) === folder)
      .map((file) => basename(file, ".test.ts"))
      .map((name) => `describe("${name}", () => import("./${basename(folder)}/${name}.test.js"));`);
    const lines = ['import { describe } from "node:test";', 'import "./session.js";', ...suites];
    const file = `${folder}.test.ts`;
    await writeFile(compiledTest(file), lines.join("\n"));
    return file;
  });
  return [...alone, ...(await Promise.all(joined))];
}
