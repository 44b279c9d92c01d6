import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeFavoritesPayload } from "./dev_spawner_favorites_store.ts";

const now = new Date("2026-12-23T01:02:03.004Z");
const normalize = (favorites: unknown) => normalizeFavoritesPayload({ favorites }, now);

test("an actor's name may be any word, and nothing else", () => {
  // Parsed, as only then `__proto__` is a key like the others.
  const { data, warnings } = normalize(
    JSON.parse('{"__proto__": "Odd", "constructor": {}, " Boss_1 ": 7, "Bad-Name": {}, "": {}}'),
  );
  assert.deepEqual(
    Object.entries(data.favorites).map(([actor, { label }]) => [actor, label]),
    [
      ["__proto__", "Odd"],
      ["constructor", "constructor"],
      ["Boss_1", "7"],
    ],
  );
  assert.deepEqual(warnings, ["Skipped invalid actor key: Bad-Name", "Skipped invalid actor key: "]);
  for (const none of [undefined, null, ["Boss"], "Boss"])
    assert.deepEqual(normalize(none).data.favorites, {});
});

test("labels and notes are single lines that the next read leaves as they are", () => {
  const { data } = normalize({ A: { label: `  Big \n\t boss ${"x".repeat(150)} `, note: "n ".repeat(200) } });
  const label = `Big boss ${"x".repeat(150)}`;
  assert.deepEqual([data.favorites.A?.label, data.favorites.A?.note.length], [label, 319]);
  assert.deepEqual(normalizeFavoritesPayload(data, new Date()).data, data);
});
