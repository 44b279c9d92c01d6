/** What the page imports only when it is needed: files of their own, which take what the page has from the page. */

import { join, relative } from "node:path";
import { type BuildOptions, build, type Metafile, type Plugin } from "esbuild";
import type { BuiltFile } from "./built_file.ts";

export const LATE = "late";

/** Where the page keeps its modules for them. */
const MODULES = "zorvModules";

const SOURCES = "app";
const fileOf = (path: string): string =>
  relative(SOURCES, path).replace(/\.ts$/, ".js").replaceAll("\\", "/");

/** Leaves the imports of late parts to the browser. */
export const leaveLateParts: Plugin = {
  name: "leave late parts",
  setup({ onResolve }) {
    onResolve({ filter: /^\./ }, ({ kind, path, resolveDir }) =>
      kind === "dynamic-import"
        ? { path: `./${LATE}/${fileOf(join(resolveDir, path))}`, external: true }
        : undefined,
    );
  },
};

/** The modules that the page consists of, and those that it leaves for later. */
function partsOf({ inputs }: Metafile, entry: string) {
  const page = new Set([entry]);
  const late = new Set<string>();
  for (const file of page) {
    for (const { kind, path, external } of inputs[file]?.imports ?? []) {
      if (external) continue;
      (kind === "dynamic-import" ? late : page).add(path);
    }
  }
  return { page, late: [...late] };
}

/** Gives late parts the page's own modules in place of second ones, and notes which they want. */
const takeFromPage = (page: ReadonlySet<string>, wanted: Set<string>): Plugin => ({
  name: "take from the page",
  setup({ onResolve, onLoad, resolve }) {
    onResolve({ filter: /./ }, async ({ path, pluginData, ...from }) => {
      if (from.kind === "entry-point" || pluginData === "resolved") return undefined;
      const found = await resolve(path, { ...from, pluginData: "resolved" });
      const file = relative("", found.path).replaceAll("\\", "/");
      if (!page.has(file)) return found;
      wanted.add(file);
      return { path: file, namespace: MODULES };
    });
    // As CommonJS: its names are looked up when they are used, so they are always the page's present ones.
    onLoad({ filter: /./, namespace: MODULES }, ({ path }) => ({
      contents: `module.exports = ${MODULES}[${JSON.stringify(path)}]`,
    }));
  },
});

/** The late parts, and the page's entry, which also hands out the modules that they want. */
export async function bundleLateParts(
  entry: string,
  options: BuildOptions,
): Promise<{ entry: string; files: BuiltFile[] }> {
  const split = {
    ...options,
    format: "esm",
    splitting: true,
    outdir: join("dist/page", LATE),
    write: false,
  } as const;
  const { metafile } = await build({ ...split, entryPoints: [entry], metafile: true });
  const { page, late } = partsOf(metafile, entry);
  const wanted = new Set<string>();
  const { outputFiles } = await build({
    ...split,
    entryPoints: late,
    outbase: SOURCES,
    plugins: [takeFromPage(page, wanted)],
  });
  const modules = [...wanted].sort();
  const lines = [
    `import "./${entry}";`,
    ...modules.map((file, at) => `import * as module${at} from "./${file}";`),
    `globalThis.${MODULES} = { ${modules.map((file, at) => `${JSON.stringify(file)}: module${at}`).join(", ")} };`,
  ];
  return { entry: lines.join("\n"), files: outputFiles };
}
