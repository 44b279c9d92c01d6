/** The texts under which others let us pass on their work, which players find in one file. */

import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "esbuild";

export const LICENSES = "dist/licenses.txt";

/** What somebody else has made, and the files with its texts. */
export type Work = readonly [name: string, ...files: string[]];

const LINE = "=".repeat(80);

/** Stops a build that would leave one out. */
export function licenseText(works: readonly Work[]): string {
  const sections = works.map(([name, ...files]) => {
    const missing = files.length ? files.find((file) => !existsSync(file)) : "any";
    if (missing) throw new Error(`The license of ${name} is missing: there is no ${missing}.`);
    const texts = files.map((file) => readFileSync(file, "utf8").trim());
    return [LINE, name, LINE, "", ...texts, "", ""].join("\n");
  });
  return sections.join("\n");
}

/** Has the texts of packages that bring none. */
const ADDED = "build/licenses";

export function packageWork(folder: string): Work {
  const { name, version } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const own = readdirSync(folder).filter((file) => /^(licen[cs]e|copying|notice)/i.test(file));
  const files = own.length ? own.map((file) => join(folder, file)) : [join(ADDED, `${name}.txt`)];
  return [`${name} ${version}`, ...files];
}

/** Those that are copied as they are. */
const packages = new Set(["node_modules/@napi-rs/keyring", "node_modules/pyodide"]);

/** Notes the packages of which a build takes something. */
export const notePackages: Plugin = {
  name: "note packages",
  setup({ initialOptions, onEnd }) {
    initialOptions.metafile = true;
    onEnd(({ metafile }) => {
      for (const { inputs } of Object.values(metafile?.outputs ?? {})) {
        for (const [file, { bytesInOutput }] of Object.entries(inputs)) {
          const [folder] = /^.*node_modules\/(@[^/]+\/)?[^/]+/.exec(file) ?? [];
          if (folder && bytesInOutput) packages.add(folder);
        }
      }
    });
  },
};

/** Of all that was built, once it is. */
export const builtLicenses = (): string =>
  `Brassfern stands on the work of others, who let us pass it on under these licenses.\n\n${licenseText([
    ...[...packages].sort().map(packageWork),
    ["The type faces Inter and Barlow Condensed", "app/page/fonts/LICENSE.txt"],
  ])}`;
