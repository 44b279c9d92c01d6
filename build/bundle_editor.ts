import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { type BuildOptions, build } from "esbuild";
import type { BuiltFile } from "./built_file.ts";
import { onePage } from "./one_page.ts";

const SOURCE = "app/features/tarv_editor/editor";

/** It speaks to its own process alone, and to the page around it. */
const policy = (script: string): string[] => [
  "default-src 'none'",
  `script-src ${script}`,
  "style-src 'unsafe-inline'",
  // The page around it has the type faces and drawings.
  "font-src https://app.zorv.localhost",
  "img-src https://app.zorv.localhost data:",
  "connect-src 'self'",
  "base-uri 'none'",
  "form-action 'none'",
];

/** The editor's page, which a process of its own serves from this folder. */
export async function bundleEditor(common: BuildOptions): Promise<BuiltFile> {
  const { outputFiles } = await build({
    ...common,
    entryPoints: [join(SOURCE, "editor.ts"), join(SOURCE, "editor.css")],
    outdir: "dist/editor",
    format: "esm",
    write: false,
    sourcemap: false,
    external: ["/art/*"],
    minifyWhitespace: true,
    minifySyntax: true,
  });
  const textOf = (end: string) => outputFiles.find(({ path }) => path.endsWith(end))?.text ?? "";
  const page = await readFile(join(SOURCE, "index.html"), "utf8");
  const parts = { script: textOf(".js"), styles: textOf(".css"), policy };
  return { path: "dist/editor/index.html", contents: onePage(page, parts) };
}
