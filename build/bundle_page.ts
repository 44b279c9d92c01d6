import { readdir, readFile } from "node:fs/promises";
import { extname, join } from "node:path";
import { type BuildOptions, build } from "esbuild";
import type { BuiltFile } from "./built_file.ts";
import { inRarityColours } from "./item_pictures.ts";
import { joinPage, pageStyles } from "./join_page.ts";
import { bundleLateParts, LATE, leaveLateParts } from "./late_parts.ts";
import { onePage } from "./one_page.ts";

/**
 * The page runs the one script that it was built with and the late parts of it, and speaks to nothing but the host.
 * Pictures of catalog items are the one thing that it fetches from the web.
 */
const policy = (script: string): string[] => [
  "default-src 'self'",
  `script-src ${script} https://app.zorv.localhost/${LATE}/`,
  "connect-src 'self'",
  "img-src 'self' data: blob: https:",
  "style-src 'self' 'unsafe-inline'",
  // The publisher's own editor comes from a server of this computer.
  "frame-src https://*.zorv.localhost http://127.0.0.1:*",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
];

const filesIn = async (folder: string): Promise<{ name: string; contents: Buffer }[]> => {
  const names = (await readdir(join("app/page", folder))).filter((name) => extname(name));
  return Promise.all(
    names.map(async (name) => ({ name, contents: await readFile(join("app/page", folder, name)) })),
  );
};

/** Drawings and type faces, each under the address that style sheets and markup have for it: "/art/party.svg". */
async function bundlePictures(): Promise<BuiltFile[]> {
  const [items = [], ...others] = await Promise.all(
    ["art/items", "art", "art/chaos", "art/moves", "fonts"].map(async (folder) =>
      (await filesIn(folder)).map(({ name, contents }) => ({
        path: join("dist/page", folder, name),
        contents,
      })),
    ),
  );
  const coloured = items.flatMap(({ path, contents }) =>
    inRarityColours(contents.toString()).map(([rarity, drawing]) => ({
      path: path.replace(".svg", `-${rarity}.svg`),
      contents: drawing,
    })),
  );
  return [...others.flat(), ...coloured];
}

export async function bundlePage(common: BuildOptions): Promise<BuiltFile[]> {
  // It goes to the browser at every start. Names stay, for the warnings that tell them.
  const small = { minifyWhitespace: true, minifySyntax: true } as const;
  const output = { ...common, ...small, outdir: "dist/page", write: false } as const;
  const imports = (await pageStyles()).map((file) => `@import "./${file}";`).join("\n");
  const late = await bundleLateParts("app/entries/page/renderer.ts", { ...common, ...small });
  const built = await Promise.all([
    build({
      ...output,
      stdin: { contents: late.entry, resolveDir: "." },
      entryNames: "renderer",
      format: "esm",
      plugins: [leaveLateParts],
    }),
    build({
      ...output,
      stdin: { contents: imports, loader: "css", resolveDir: ".", sourcefile: "styles.css" },
      entryNames: "styles",
      external: ["/art/*"],
    }),
  ]);
  const files = built.flatMap(({ outputFiles }) => outputFiles);
  const textOf = (name: string) => files.find(({ path }) => path.endsWith(name))?.text ?? "";
  const page = onePage(await joinPage(), {
    script: textOf("renderer.js"),
    styles: textOf("styles.css"),
    policy,
  });
  return [
    { path: "dist/page/renderer.html", contents: page },
    ...files.filter(({ path }) => path.endsWith(".map")),
    ...late.files,
    ...(await bundlePictures()),
  ];
}
