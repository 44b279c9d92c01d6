import { createHash } from "node:crypto";
import { readFile, stat } from "node:fs/promises";
import { extname, join, resolve, sep } from "node:path";
import type { OriginHandler, OriginReply } from "../../../desktop/private_origins.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import { ASSETS_PATH, withAssetAddresses } from "../shared/card_assets.ts";
import { CARD_ADDRESS } from "../shared/card_document.ts";

export interface CardFolders {
  /** Templates, styles, pictures and fonts in the game's own layout. */
  root: string;
  /** The document's script and styles, as `build/bundle.ts` writes them. */
  built: string;
}

const SHARED = "uiresources/_shared";
const COMPONENTS = "uiresources/components";

export const TEMPLATES = {
  item_card: "uiresources/item_card/item_card.html",
  rarity_pips: `${COMPONENTS}/rarity_pips/rarity_pips.html`,
  element_damage_type: `${COMPONENTS}/element_damage_type/element_damage_type.html`,
  firmware: `${COMPONENTS}/firmware/firmware.html`,
};

/** The later ones overrule the earlier. */
export const STYLES = [
  `${SHARED}/css/gbx.css`,
  `${SHARED}/css/oakgame.css`,
  `${SHARED}/css/oak_icons.css`,
  `${SHARED}/css/oak_markup.css`,
  `${SHARED}/css/oak_tooltip.css`,
  `${SHARED}/css/color_tint_filters.css`,
  "uiresources/item_card/css/item_card.css",
  `${COMPONENTS}/rarity_pips/css/rarity_pips.css`,
  `${COMPONENTS}/element_damage_type/css/element_damage_type.css`,
  `${COMPONENTS}/firmware/css/firmware.css`,
  "DLC/Common/uiresources/dlc_rarity_pips/css/dlc_rarity_pips.css",
  "DLC/Raid1/uiresources/firmware_icons/css/raid1_firmware.css",
  "DLC/Raid2/uiresources/firmware_icons/css/raid2_firmware.css",
  "DLC/Tuba/uiresources/firmware_icons/css/tuba_firmware.css",
];

/** Each builds upon those before. */
export const SCRIPTS = [
  `${SHARED}/js/markup_manager.js`,
  `${COMPONENTS}/rarity_pips/js/rarity_pips.js`,
  `${COMPONENTS}/element_damage_type/js/element_damage_type.js`,
  `${COMPONENTS}/firmware/js/firmware.js`,
  "uiresources/item_card/js/item_card.js",
];

const ASSET_TYPES: Readonly<Record<string, string>> = {
  ".png": "image/png",
  ".ttf": "font/ttf",
  ".svg": "image/svg+xml",
  ".css": "text/css",
};

/** The game's engine has a few words of its own for what a browser knows as well. */
export function forBrowser(styles: string): { styles: string; filters: string } {
  const filters = new Map<string, string>();
  const rewritten = withAssetAddresses(styles)
    .replace(/coh-color-matrix\(([^)]*)\)/g, (_, values: string) => {
      const id = `matrix${createHash("sha256").update(values).digest("hex").slice(0, 12)}`;
      filters.set(id, values.replaceAll(",", " "));
      return `url(#${id})`;
    })
    .replace(/(?<![\w.#-])text-stroke(?=[\w-]*\s*:)/g, "-webkit-text-stroke")
    .replace(/@media\s*\(\s*language\s*:\s*None\s*\)/g, "@media all");
  const definitions = [...filters].map(
    ([id, values]) =>
      `<filter id="${id}" color-interpolation-filters="sRGB"><feColorMatrix type="matrix" values="${values}"/></filter>`,
  );
  return { styles: rewritten, filters: definitions.join("") };
}

/** The whole document that draws cards: it fetches nothing but pictures and fonts. */
async function createNativeCardDocument({ root, built }: CardFolders): Promise<string> {
  const read = (folder: string) => (file: string) => readFile(join(folder, file), "utf8");
  const [templates, styles, scripts, [script = "", ownStyles = ""]] = await Promise.all([
    Promise.all(Object.values(TEMPLATES).map(read(root))),
    Promise.all(STYLES.map(read(root))),
    // Our own folder has none: what they do, our script does as well.
    Promise.all(SCRIPTS.map(read(root))).catch(() => []),
    Promise.all(["native_card.js", "native_card_compat.css"].map(read(built))),
  ]);
  const named = Object.fromEntries(
    Object.keys(TEMPLATES).map((name, index) => [name, withAssetAddresses(templates[index] ?? "")]),
  );
  const game = forBrowser(styles.join("\n"));
  // No text in them can end the script that they stand in.
  const data = JSON.stringify(named).replaceAll("<", "\\u003c");
  const code = [script, ...scripts.map(withAssetAddresses)].map(
    (text) => `<script>${text.replace(/<\/(?=script)/gi, "<\\/")}</script>`,
  );
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<style>${game.styles}</style>
<style>${ownStyles}</style>
</head>
<body>
<svg id="filters"><defs>${game.filters}</defs></svg>
<div id="card-host"></div>
<script>var templates = ${data};</script>
${code.join("\n")}
</body>
</html>`;
}

/** A frame without an origin of its own may load them as well. */
async function readAsset(root: string, path: string): Promise<OriginReply | undefined> {
  const file = join(root, path);
  // An escaped ".." is only now seen.
  if (!file.startsWith(root + sep)) return undefined;
  const found = await stat(file).catch(() => undefined);
  if (!found?.isFile()) return undefined;
  const type = ASSET_TYPES[extname(file).toLowerCase()];
  if (!type) return { status: 403, headers: { "Content-Type": "text/plain" }, body: "Unsupported resource" };
  return {
    headers: { "Content-Type": type, "Access-Control-Allow-Origin": "*" },
    body: await readFile(file),
  };
}

const DOCUMENT_PATH = new URL(CARD_ADDRESS).pathname;

/** Answers for the card's document, which stays as it was first built, and for its pictures and fonts. */
export function serveNativeCards(folders: CardFolders): OriginHandler {
  const root = resolve(folders.root);
  const text = madeOnce(() => createNativeCardDocument(folders));
  return async ({ pathname }) => {
    if (pathname === DOCUMENT_PATH) {
      return { headers: { "Content-Type": "text/html; charset=utf-8" }, body: await text() };
    }
    if (!pathname.startsWith(ASSETS_PATH)) return undefined;
    return readAsset(root, decodeURIComponent(pathname.slice(ASSETS_PATH.length)));
  };
}
