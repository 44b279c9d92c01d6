import { createHash } from "node:crypto";
import { mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { type BuildOptions, build } from "esbuild";
import type { BuiltFile } from "./built_file.ts";
import { bundlePage } from "./bundle_page.ts";
import { bundleSmallPages } from "./bundle_small_pages.ts";
import { buildLanguageCatalog } from "./language_catalog.ts";
import { builtLicenses, LICENSES, notePackages } from "./licenses.ts";

const common: BuildOptions = {
  bundle: true,
  target: ["node20", "chrome120"],
  sourcemap: "linked",
  logLevel: "warning",
  // They are in a file of their own.
  legalComments: "none",
  plugins: [notePackages],
};

/** Everything that runs, in `dist`: the host, the page, and the script that gives it its `zorv`. */
export async function bundle(): Promise<void> {
  const parts = await Promise.all([
    // By itself: what it shared with the threads would lie in thirty files, and the start would wait for each.
    forNode({ main: "app/entries/host/start.ts" }),
    forNode({ linux_setup: "app/features/linux_setup/host/setup_window.ts" }),
    forNode({
      item_resolver: "app/features/item_resolver/host/resolver_thread.ts",
      item_catalog: "app/features/item_catalog/host/catalog_thread.ts",
      community_library: "app/features/community/host/library_thread.ts",
      python: "app/host/python/own_python.ts",
      editor_saves: "app/features/tarv_editor/host/saves/save_thread.ts",
      save_codec: "app/features/mission_replay/host/codec_thread.ts",
      read_save: "app/features/saved_items/host/save_import/read_save_thread.ts",
      run_codec: "app/features/save_files/host/run_codec.ts",
      keep_game_data: "app/features/updates/host/platform_release_updater/keep_game_data.ts",
    }),
    bundled({
      entryPoints: ["app/desktop/in_page/page_api.ts"],
      outfile: "dist/page_api.js",
      format: "iife",
      sourcemap: false,
      minify: true,
    }),
    bundled({
      entryPoints: {
        native_card: "app/features/item_cards/card/index.ts",
        native_card_compat: "app/features/item_cards/card/native_card_compat.css",
      },
      outdir: "dist/card",
      format: "iife",
      // It stands in the document, where no map belongs to it.
      sourcemap: false,
      minifyWhitespace: true,
      minifySyntax: true,
    }),
    bundled({
      entryPoints: { remote_crypto: "app/features/phone/shared/remote_crypto.ts" },
      outdir: "dist/phone",
      format: "iife",
      globalName: "zorvRemoteCrypto",
      sourcemap: false,
      minify: true,
    }),
    digestCapture(),
    bundlePage(common),
    bundleSmallPages(common),
    buildLanguageCatalog(),
  ]);
  // Only now: a build that fails leaves the one before as it was.
  await replaceDist([...parts.flat(), { path: LICENSES, contents: builtLicenses() }]);
}

const bundled = async (options: BuildOptions): Promise<BuiltFile[]> =>
  (await build({ ...common, ...options, write: false })).outputFiles;

const forNode = (entryPoints: Record<string, string>): Promise<BuiltFile[]> =>
  bundled({
    entryPoints,
    outdir: "dist",
    platform: "node",
    format: "esm",
    // What is imported only at first use gets a file of its own, and costs the start nothing.
    splitting: true,
    // Native code can't be bundled, nor what looks for its files beside itself.
    external: ["@napi-rs/keyring", "pyodide"],
    // CommonJS packages call `require` for Node's own modules.
    banner: {
      js: 'import { createRequire } from "node:module"; const require = createRequire(import.meta.url);',
    },
  });

async function replaceDist(files: BuiltFile[]): Promise<void> {
  // On Windows a virus scanner may still look at what was built a moment ago.
  await rm("dist", { recursive: true, force: true, maxRetries: 10 });
  await Promise.all(
    files.map(async ({ path, contents }) => {
      await mkdir(dirname(path), { recursive: true });
      await writeFile(path, contents);
    }),
  );
}

const CAPTURE = "app/features/item_cards/host/capture";

/** Cards whose pictures were taken in another way are drawn anew. */
async function digestCapture(): Promise<BuiltFile> {
  const sources = (await readdir(CAPTURE)).filter((name) => !name.endsWith(".test.ts")).sort();
  const digest = createHash("sha256");
  for (const name of sources) digest.update(await readFile(join(CAPTURE, name)));
  return { path: "dist/card/capture.txt", contents: digest.digest("hex") };
}
