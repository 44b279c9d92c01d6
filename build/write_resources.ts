/**
 * Writes the data that ships. Run it after a change in `item_data`, `catalog_data` or `game_data`:
 * `node --import tsx build/write_resources.ts`.
 */

import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { catalogDataFiles } from "./catalog_data/files.ts";
import { gameDataDigests, gameDataFiles } from "./game_data/files.ts";
import { itemDataFiles } from "./item_data/files.ts";

for (const [path, content] of [...itemDataFiles, ...catalogDataFiles, ...gameDataFiles]) {
  const file = join("app/resources", path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}
const publisher = JSON.parse(readFileSync("publisher.json", "utf8"));
writeFileSync("publisher.json", `${JSON.stringify({ ...publisher, ...gameDataDigests }, null, 2)}\n`);
