/** Run it after a change in this folder: `node --import tsx build/game_data/write.ts`. */

import { readFileSync, writeFileSync } from "node:fs";
import { writeResources } from "../write_resources.ts";
import { gameDataDigests, gameDataFiles } from "./files.ts";

writeResources(gameDataFiles);
const publisher = JSON.parse(readFileSync("publisher.json", "utf8"));
writeFileSync("publisher.json", `${JSON.stringify({ ...publisher, ...gameDataDigests }, null, 2)}\n`);
