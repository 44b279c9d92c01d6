import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { type BuildOptions, build } from "esbuild";
import type { BuiltFile } from "./built_file.ts";
import { onePage } from "./one_page.ts";

/** A page of its own, of one script and one style sheet. */
interface SmallPage {
  folder: string;
  page: string;
  script: string;
  styles: string;
  path: string;
  /** What it may reach. */
  policy: readonly string[];
}

const pages: readonly SmallPage[] = [
  {
    folder: "app/features/tarv_editor/editor",
    page: "index.html",
    script: "editor.ts",
    styles: "editor.css",
    path: "dist/editor/index.html",
    // It speaks to the host alone, and to the page around it, which has the type faces and drawings.
    policy: [
      "font-src https://app.zorv.localhost",
      "img-src https://app.zorv.localhost data:",
      "connect-src 'self'",
    ],
  },
  {
    folder: "app/features/linux_setup/wizard",
    page: "linux_setup.html",
    script: "linux_setup_renderer.ts",
    styles: "linux_setup.css",
    path: "dist/page/linux_setup.html",
    policy: ["font-src 'self'", "img-src 'self' data:", "connect-src 'self'"],
  },
];

export const bundleSmallPages = (common: BuildOptions): Promise<BuiltFile[]> =>
  Promise.all(pages.map((page) => bundleSmallPage(page, common)));

async function bundleSmallPage(small: SmallPage, common: BuildOptions): Promise<BuiltFile> {
  const { folder, page, script, styles, path } = small;
  const { outputFiles } = await build({
    ...common,
    entryPoints: [join(folder, script), join(folder, styles)],
    outdir: "dist",
    format: "esm",
    write: false,
    sourcemap: false,
    external: ["/art/*"],
    minifyWhitespace: true,
    minifySyntax: true,
  });
  const textOf = (end: string) => outputFiles.find(({ path }) => path.endsWith(end))?.text ?? "";
  const policy = (source: string): string[] => [
    "default-src 'none'",
    `script-src ${source}`,
    "style-src 'unsafe-inline'",
    ...small.policy,
    "base-uri 'none'",
    "form-action 'none'",
  ];
  const parts = { script: textOf(".js"), styles: textOf(".css"), policy };
  return { path, contents: onePage(await readFile(join(folder, page), "utf8"), parts) };
}
