import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { catalogDataFiles } from "../../../../build/catalog_data/files.ts";
import { itemDataFiles } from "../../../../build/item_data/files.ts";

for (const [folder, files] of Object.entries({ item_data: itemDataFiles, catalog_data: catalogDataFiles })) {
  test(`what ships of ${folder} is what its tables say`, () => {
    const resources = resolve("app/resources");
    for (const [path, content] of files) {
      const hint = `${path}: run "node --import tsx build/${folder}/write.ts"`;
      assert.equal(readFileSync(join(resources, path), "utf8"), content, hint);
    }
  });
}
