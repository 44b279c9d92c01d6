import { mkdir, rm } from "node:fs/promises";
import { type BuildOptions, build } from "esbuild";
import { bundlePage } from "./bundle_page.ts";

const common: BuildOptions = {
  bundle: true,
  target: ["node20", "chrome120"],
  sourcemap: "linked",
  logLevel: "warning",
  legalComments: "none",
};

/** Everything that runs, in `dist`: the host's one file, the page, and the script that gives it its `zorv`. */
export async function bundle(): Promise<void> {
  await rm("dist", { recursive: true, force: true });
  await mkdir("dist/page", { recursive: true });
  await Promise.all([
    build({
      ...common,
      entryPoints: ["app/host/main.ts"],
      outfile: "dist/main.js",
      platform: "node",
      format: "esm",
    }),
    build({
      ...common,
      entryPoints: ["app/desktop/in_page/page_api.ts"],
      outfile: "dist/page_api.js",
      format: "iife",
      sourcemap: false,
      minify: true,
    }),
    bundlePage(common),
  ]);
}
