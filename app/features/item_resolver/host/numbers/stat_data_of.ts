import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { defaultLegitItems } from "../game_data/data_paths.ts";
import { loadStatData, type StatData } from "./stat_data.ts";

type Entry = Record<string, unknown>;

/** Tables that share a file with others. */
const FILES: ReadonlyMap<string, string> = new Map([
  ["globals", "Resident_globals"],
  ["inv_aspect", "Resident_aspects"],
  ["rarity", "Rarity"],
]);

/** For tests: what is read when the game's data holds these tables alone. "attribute4" is that of a pack. */
export function statDataOf(tables: Record<string, Entry[]>, rules: Record<string, unknown> = {}): StatData {
  const sourceRoot = temporaryFolder();
  const folder = defaultLegitItems(sourceRoot);
  mkdirSync(folder, { recursive: true });
  const write = (name: string, content: unknown) =>
    writeFileSync(join(folder, `${name}.json`), JSON.stringify(content));
  for (const [name, entries] of Object.entries(tables)) {
    const [, table = "", pack = ""] = /^(\D+)(\d?)$/.exec(name) ?? [];
    write(`Nexus-Data-${FILES.get(table) ?? table}${pack || 0}`, { [table]: { records: [{ entries }] } });
  }
  for (const [name, content] of Object.entries(rules)) write(name, content);
  return loadStatData({ sourceRoot });
}
