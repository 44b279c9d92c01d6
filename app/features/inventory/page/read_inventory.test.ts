import assert from "node:assert/strict";
import { test } from "node:test";
import { readInventory } from "./read_inventory.ts";

/** A game that answers each command as it is told here, and how it was asked. */
function fakeGame(replies: Record<string, object | null>): string[] {
  const asked: string[] = [];
  const bridgeRequest = async ({ payload }: { payload: { action: string } }) => {
    asked.push(payload.action);
    const data = replies[payload.action];
    if (data) return { ok: true, status: 200, data };
    const message = "Game bridge unavailable: no complete reply within 61500 ms.";
    return { ok: false, status: 0, data: { ok: false, message }, unanswered: true };
  };
  Object.assign(globalThis, { zorv: { bridgeRequest } });
  return asked;
}

const unknown = { ok: false, message: "Unknown ACTION: read_inventory" };
const worn = { serial: "@Ua", origin: "equipped", slot: 0 };
const entries = [
  worn,
  { serial: "@Ub", slot: 3 },
  { serial: "@Uc", origin: "backpack" },
  // Both are worn, whatever they say.
  { serial: "@Ua", origin: "backpack" },
  { serial: "@Ud", origin: "backpack", slot: 5 },
];
const half = { ok: true, reading: "Bob", read_serials: { entries } };

test("one answer is enough, unless the mod does not know the command", async () => {
  const inventory = { equipped: [worn], backpack: [], truncated: 1 };
  const asked = fakeGame({ read_inventory: { ok: true, reading: "Bob", inventory } });
  const read = await readInventory("1|Bob");
  assert.deepEqual([read.isComplete, read.truncated, read.equipped], [true, true, [worn]]);

  for (const [lists, isComplete] of [
    [{ equipped: [], backpack: [] }, true],
    [{ equipped: [] }, true],
    [{}, false],
  ] as const) {
    fakeGame({ read_inventory: { ok: true, inventory: lists } });
    assert.equal((await readInventory("")).isComplete, isComplete, JSON.stringify(lists));
  }

  fakeGame({ read_inventory: { ok: false, message: "Only a part.", inventory } });
  const part = await readInventory("");
  assert.deepEqual([part.isComplete, part.equipped.length, part.message], [false, 1, "Only a part."]);
  assert.deepEqual(asked, ["read_inventory"]);
});

test("older mods are asked twice, and what is worn is not in the backpack too", async () => {
  fakeGame({ read_inventory: unknown, read_equipped_serials: half, read_backpack_serials: half });
  const { isComplete, message, equipped, backpack } = await readInventory("1|Bob");
  assert.deepEqual(
    [equipped, backpack].map((list) => list.map(({ serial }) => serial)),
    [["@Ua", "@Ub"], ["@Uc"]],
  );
  assert.deepEqual([isComplete, message], [true, "Bob: 2 equipped, 1 backpack (legacy read)."]);
});

test("half an inventory is none to keep, and the half that failed says why", async () => {
  const failed = { ok: false, message: "Bob is loading." };
  fakeGame({ read_inventory: unknown, read_equipped_serials: half, read_backpack_serials: failed });
  const { isComplete, message, equipped } = await readInventory("1|Bob");
  assert.deepEqual([isComplete, message, equipped.length], [false, "Bob is loading.", 2]);
  fakeGame({ read_inventory: unknown, read_equipped_serials: unknown, read_backpack_serials: unknown });
  assert.match((await readInventory("1|Bob")).message, /^The game mod does not know this yet/);
});

test("a game that is busy or away is not asked again", async () => {
  const busy = fakeGame({ read_inventory: { ok: true, queued: true, message: "Later." } });
  assert.deepEqual([(await readInventory("")).isQueued, busy], [true, ["read_inventory"]]);
  const away = fakeGame({});
  const { isComplete, message } = await readInventory("");
  assert.deepEqual(
    [isComplete, message, away],
    [false, "The game has not answered. Try again.", ["read_inventory"]],
  );
});
