import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";

/** Later than all others. */
export const NEXT = "99.0.0";
/** On Windows, one whose installer brings a program that ends at once, with an error. */
export const FAILING = "98.0.0";

/** The file of a package that knows the version. */
async function hostIn(folder: string) {
  const built = join(folder, "resources/dist");
  for (const name of (await readdir(built)).filter((name) => /^main.*\.js$/.test(name))) {
    const program = join(built, name);
    const source = await readFile(program, "utf8");
    const [line, version] = /\bversion = "([\d.]+)"/.exec(source) ?? [];
    if (line && version) return { program, source, line, version };
  }
  throw new Error(`There is no version in ${folder}`);
}

export const versionOf = async (folder: string): Promise<string> => (await hostIn(folder)).version;

/** Makes another version of a package, which differs in its number alone. */
export async function changeVersion(folder: string, version: string): Promise<void> {
  const { program, source, line } = await hostIn(folder);
  await writeFile(program, source.replace(line, `version = "${version}"`));
  const manifest = join(folder, "resources/package.json");
  await writeFile(manifest, JSON.stringify({ ...JSON.parse(await readFile(manifest, "utf8")), version }));
}
