import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { catalogDataFiles } from "../../../../build/catalog_data/files.ts";
import { gameDataFiles } from "../../../../build/game_data/files.ts";
import { itemDataFiles } from "../../../../build/item_data/files.ts";

const written: Record<string, ReadonlyMap<string, string | Buffer>> = {
  item_data: itemDataFiles,
  catalog_data: catalogDataFiles,
  game_data: gameDataFiles,
};

for (const [folder, files] of Object.entries(written)) {
  test(`what ships of ${folder} is what its tables say`, () => {
    const resources = resolve("app/resources");
    for (const [path, content] of files) {
      const hint = `${path}: run "node --import tsx build/write_resources.ts"`;
      const shipped = readFileSync(join(resources, path), "latin1");
      assert.equal(shipped, Buffer.from(content).toString("latin1"), hint);
    }
  });
}
