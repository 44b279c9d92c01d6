import assert from "node:assert/strict";
import { test } from "node:test";
import { factsOf, learnFacts } from "./item_facts.ts";

test("what the item tools could not read is read once they can, and what is no item is not read again", async (context) => {
  // There is nothing to draw the activity log in.
  context.mock.timers.enable({ apis: ["setTimeout"] });
  const item = { serial: "@Ua" };
  const unknown = { serial: "@Uc", type: "Shield" };
  const items = [item, { serial: "@Ub" }, unknown];
  let answer: object = { ok: false, cards: [], message: "No Python." };
  const asked: unknown[] = [];
  const serialCardResolve = async ({ serials }: { serials: string[] }) => {
    asked.push(serials);
    return answer;
  };
  Object.assign(globalThis, { window: globalThis, zorv: { serialCardResolve } });

  await learnFacts(items);
  assert.equal(factsOf(item).item_type, undefined);
  answer = {
    ok: true,
    cards: [{ ok: true, card: { item_type: "SMG" } }, { card: null }, { ok: false, card: { item_type: "" } }],
  };
  await learnFacts(items);
  assert.equal(factsOf(item).item_type, "SMG");
  assert.equal(factsOf(unknown).item_type, "Shield", "what our data lacks is what the catalog has said");
  await learnFacts(items);
  assert.deepEqual(asked, [
    ["@Ua", "@Ub", "@Uc"],
    ["@Ua", "@Ub", "@Uc"],
  ]);
});
