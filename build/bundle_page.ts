import { createHash } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { type BuildOptions, build } from "esbuild";
import { joinPage, pageStyles } from "./join_page.ts";
import { bundleLateParts, LATE, leaveLateParts } from "./late_parts.ts";

/**
 * The page runs the one script that it was built with and the late parts of it, and speaks to nothing but the host.
 * Pictures of catalog items are the one thing that it fetches from the web.
 */
const contentPolicy = (script: string): string =>
  [
    "default-src 'self'",
    `script-src 'sha256-${createHash("sha256").update(script).digest("base64")}' https://app.zorv.localhost/${LATE}/`,
    "connect-src 'self'",
    "img-src 'self' data: blob: https:",
    "style-src 'self' 'unsafe-inline'",
    "frame-src https://*.zorv.localhost",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");

/** Puts script and style into the page itself: fetched apart, they would cost a tenth of the start-up time. */
export async function bundlePage(common: BuildOptions): Promise<void> {
  // It goes to the browser at every start. Names stay, for the warnings that tell them.
  const small = { minifyWhitespace: true, minifySyntax: true } as const;
  const output = { ...common, ...small, outdir: "dist/page", write: false } as const;
  const styles = (await pageStyles()).map((file) => `@import "./${file}";`).join("\n");
  const entry = await bundleLateParts("app/page/renderer.ts", { ...common, ...small });
  const built = await Promise.all([
    build({
      ...output,
      stdin: { contents: entry, resolveDir: "." },
      entryNames: "renderer",
      format: "esm",
      plugins: [leaveLateParts],
    }),
    build({
      ...output,
      stdin: { contents: styles, loader: "css", resolveDir: ".", sourcefile: "styles.css" },
      entryNames: "styles",
    }),
  ]);
  const files = built.flatMap(({ outputFiles }) => outputFiles);
  const textOf = (name: string) => files.find(({ path }) => path.endsWith(name))?.text ?? "";
  const script = textOf("renderer.js");
  const parts: [placeholder: string, part: string][] = [
    ['<link rel="stylesheet" href="styles.css">', `<style>${textOf("styles.css")}</style>`],
    // Nothing is drawn before it has run: it knows the language, and what is open.
    [
      '<script type="module" src="renderer.js"></script>',
      `<script type="module" blocking="render">${script}</script>`,
    ],
    [
      '<meta charset="utf-8">',
      `<meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${contentPolicy(script)}">`,
    ],
  ];
  let page = await joinPage();
  for (const [placeholder, part] of parts) {
    if (!page.includes(placeholder)) throw new Error(`app/page/renderer.html lacks ${placeholder}`);
    // As a function: a text could hold "$&" and its like.
    page = page.replace(placeholder, () => part);
  }
  await Promise.all([
    writeFile("dist/page/renderer.html", page),
    ...["renderer.js.map", "styles.css.map"].map((name) => writeFile(`dist/page/${name}`, textOf(name))),
  ]);
}
