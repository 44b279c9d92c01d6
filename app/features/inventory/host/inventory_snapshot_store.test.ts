import assert from "node:assert/strict";
import { mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { loadSnapshot, normalizeSnapshot, saveSnapshot } from "./inventory_snapshot_store.ts";

const profile = join(temporaryFolder(), "new");
const path = join(profile, "inventory_snapshot.json");

const item = {
  serial: "@Ua",
  origin: "backpack",
  backpack_index: 3,
  display_name: "Wasp Argument",
  card_ok: false,
  level: 50,
  item_type: "SMG",
  category: "Guns",
  rarity: "Epic",
  manufacturer: "Halveth",
  damage_type: "Fire",
};
const worn = {
  serial: "@Ub",
  origin: "equipped",
  slot: 4,
  label: "Shield",
  summary: "Holds.",
  card_name: "Quiet Wall",
  meta_source: "card",
  element: "Shock",
};
const snapshot = {
  version: 1,
  saved_at: "2026-12-23T01:02:03.004Z",
  reading: "Bob (Player 2)",
  target: "1|Bob",
  truncated: true,
  equipped: [worn],
  backpack: [item],
};

test("a reading is kept with what the game said of each item, and nothing computed", async () => {
  assert.deepEqual(await loadSnapshot(profile), { ok: true, snapshot: null });
  const told = {
    ...item,
    label: null,
    slot: Number.NaN,
    element: ["Fire"],
    perk_lines: ["Burns."],
    dps: 9,
  };
  assert.deepEqual(await saveSnapshot(profile, { ...snapshot, backpack: [told] }), { ok: true });
  assert.equal(readFileSync(path, "utf8"), JSON.stringify(snapshot));
  assert.deepEqual(await loadSnapshot(profile), { ok: true, snapshot });

  const { reading, saved_at } = normalizeSnapshot({ ...snapshot, saved_at: "2026-12-23", reading: "" });
  assert.deepEqual([reading, saved_at], ["Unknown player", "2026-12-23T00:00:00.000Z"]);
  // Older files don't say who was chosen.
  const { target: _, ...older } = snapshot;
  assert.deepEqual(normalizeSnapshot(older), older);
});

test("what is no snapshot, or too much for one, leaves the saved one", async () => {
  await saveSnapshot(profile, snapshot);
  const invalid = "Invalid inventory snapshot.";
  const long = { serial: "a".repeat(200_000) };
  const cases: [payload: unknown, message: string][] = [
    [null, invalid],
    [{ ...snapshot, version: 2 }, invalid],
    [{ ...snapshot, saved_at: "yesterday" }, invalid],
    [{ ...snapshot, equipped: {} }, invalid],
    [{ ...snapshot, equipped: [null] }, "Invalid inventory entry."],
    [{ ...snapshot, backpack: Array(20_001).fill(item) }, "Inventory snapshot has too many entries."],
    [{ ...snapshot, backpack: [{ serial: `${long.serial}a` }] }, "Inventory serial is too long."],
    [{ ...snapshot, backpack: Array(168).fill(long) }, "Inventory snapshot is too large."],
  ];
  for (const [payload, message] of cases) {
    assert.deepEqual(await saveSnapshot(profile, payload), { ok: false, message });
  }
  assert.deepEqual(await loadSnapshot(profile), { ok: true, snapshot });
});

test("of two saves at once, the later one stays, also when the first one fails", async () => {
  const later = { ...snapshot, reading: "Cara" };
  for (const first of [snapshot, null]) {
    await Promise.all([saveSnapshot(profile, first), saveSnapshot(profile, later)]);
    assert.deepEqual((await loadSnapshot(profile)).snapshot, later);
  }
});

test("a file that can't be read is an error, never an empty inventory, and is kept", async () => {
  const folder = join(profile, "broken");
  const broken = join(folder, "inventory_snapshot.json");
  mkdirSync(folder);
  const cases: [file: string, reason: RegExp][] = [
    ['{"version": 1,', /JSON/],
    ['{"version": 2}', /Invalid/],
  ];
  for (const [file, reason] of cases) {
    writeFileSync(broken, file);
    const { ok, message } = await loadSnapshot(folder);
    assert.equal(ok, false);
    assert.match(message ?? "", reason);
    assert.deepEqual(await saveSnapshot(folder, snapshot), { ok: true });
    const aside = readdirSync(folder).find((name) => /^inventory_snapshot\.malformed-/.test(name)) ?? "";
    assert.equal(readFileSync(join(folder, aside), "utf8"), file);
    rmSync(join(folder, aside));
  }

  truncateSync(broken, 32 * 1024 * 1024 + 1);
  assert.deepEqual(await loadSnapshot(folder), { ok: false, message: "Inventory snapshot is too large." });
});
