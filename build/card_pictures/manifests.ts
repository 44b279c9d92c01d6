/** What the cards' folder holds: whoever keeps drawn cards sees by these lists when to draw them anew. */

import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";

export const CARD_FOLDER = "app/resources/native_card_ui";

const MAIN = "manifest.json";
const SUPPLEMENT = "supplemental-manifest.json";

/** The game's data names these eight by themselves, for its weapons' numbers. */
const isStatIcon = (file: string) => file.includes("/ico_ui_art_item_stats/");

const SOURCES: [ending: string, source: string][] = [
  [".ttf", "Barlow Condensed, under the SIL Open Font License 1.1"],
  [".png", "build/card_pictures"],
  ["", "written for this folder"],
];

function manifest(files: readonly string[]): string {
  const entries = files.map((file) => ({
    file,
    sha256: createHash("sha256")
      .update(readFileSync(join(CARD_FOLDER, file)))
      .digest("hex"),
    source: SOURCES.find(([ending]) => file.endsWith(ending))?.[1],
  }));
  const source = "Made for this application; nothing in it comes from the game";
  return `${JSON.stringify({ format: 1, source, game_build: "", files: entries }, null, 1)}\n`;
}

/** By their names in the folder. */
export function manifests(): Map<string, string> {
  const files = readdirSync(CARD_FOLDER, { recursive: true, encoding: "utf8" })
    .map((file) => file.replaceAll("\\", "/"))
    .filter((file) => file !== MAIN && file !== SUPPLEMENT && statSync(join(CARD_FOLDER, file)).isFile())
    .sort();
  return new Map([
    [MAIN, manifest(files.filter((file) => !isStatIcon(file)))],
    [SUPPLEMENT, manifest(files.filter(isStatIcon))],
  ]);
}
