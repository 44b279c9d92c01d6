import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { test } from "node:test";
import { itemDataFiles } from "../../../../build/item_data/files.ts";

test("the item data that ships is what its tables say", () => {
  const resources = resolve("app/resources");
  for (const [path, content] of itemDataFiles) {
    const hint = `${path}: run "node --import tsx build/item_data/write.ts"`;
    assert.equal(readFileSync(join(resources, path), "utf8"), content, hint);
  }
});
