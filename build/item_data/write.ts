/** Run it after a change in this folder: `node --import tsx build/item_data/write.ts`. */

import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { itemDataFiles } from "./files.ts";

for (const [path, content] of itemDataFiles) {
  const file = join("app/resources", path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}
