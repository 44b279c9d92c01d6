import { join } from "node:path";
import { build } from "esbuild";

const FOLDER = join("dist", "tests");

export const compiledTest = (file: string): string => join(FOLDER, file.replace(/\.ts$/, ".js"));

/** They run from the repository's folder, and find its files from there. */
export async function bundleTests(files: string[]): Promise<void> {
  await build({
    entryPoints: files,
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
