/*
 * Holds the cards' folder on disk against what the program expects there: manifests equal to
 * freshly made ones, and a file for each address that the style sheets name.
 */
import assert from "node:assert/strict";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { CARD_FOLDER, manifests } from "../../../../build/card_pictures/manifests.ts";
import { ASSETS_PATH, withAssetAddresses } from "../shared/card_assets.ts";

const read = (file: string) => readFileSync(join(CARD_FOLDER, file), "utf8");

test("the manifests list the cards' folder as it is", () => {
  for (const [name, content] of manifests()) {
    assert.equal(read(name), content, `${name}: run "node --import tsx build/card_pictures/write.ts"`);
  }
});

test("every picture and font that a card's styles name is there", () => {
  const styles = readdirSync(CARD_FOLDER, { recursive: true, encoding: "utf8" }).filter((file) =>
    file.endsWith(".css"),
  );
  const named = styles.flatMap((file) => read(file).match(/(?<=url\(")[^"]+/g) ?? []);
  // Without this, a pattern that no longer matches anything would let the test pass.
  assert.ok(named.length > 0);
  const missing = named.filter((address) => {
    // An address without the assets path splits into one piece, so its path is undefined and it
    // counts as missing.
    const [, path] = withAssetAddresses(address).split(ASSETS_PATH);
    return !path || !existsSync(join(CARD_FOLDER, path));
  });
  assert.deepEqual(missing, []);
});
