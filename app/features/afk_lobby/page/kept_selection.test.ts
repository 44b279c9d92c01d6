import assert from "node:assert/strict";
import { test } from "node:test";
import type { Loose } from "./fields.ts";
import { keptSelection } from "./kept_selection.ts";

interface Storage {
  small?: Loose;
  large?: Loose;
  isSmallFull?: boolean;
  isLargeBroken?: boolean;
}

function keep(storage: Storage, now = () => 1000) {
  return keptSelection({
    readSmall: () => storage.small ?? {},
    writeSmall(text) {
      if (storage.isSmallFull) return false;
      storage.small = JSON.parse(text);
      return true;
    },
    large: {
      load: async () => storage.large,
      async save(selection) {
        if (storage.isLargeBroken) throw new Error("no room");
        storage.large = selection as Loose;
      },
    },
    now,
  });
}

async function shownOf(storage: Storage, mayShow = true, edit = false): Promise<unknown[]> {
  const shown: unknown[] = [];
  const kept = keep(storage);
  const loading = kept.load(
    ({ codes }) => shown.push(codes),
    () => mayShow,
  );
  if (edit) await kept.save({ codes: "edited" });
  await loading;
  return shown;
}

test("of the two copies the newer one is shown, and neither over what the player is doing", async () => {
  const copy = (codes: string, saved_at?: number) => ({ codes, ...(saved_at && { saved_at }) });
  const cases: [small: Loose | undefined, large: Loose | undefined, shown: string[]][] = [
    [undefined, undefined, []],
    [copy("small", 100), copy("large", 100), ["small", "large"]],
    [copy("small", 100), copy("large", 90), ["small"]],
    [copy("small"), copy("large"), ["small", "large"]],
    [undefined, copy("large", 5), ["large"]],
  ];
  for (const [small, large, shown] of cases) {
    const storage = { ...(small && { small }), ...(large && { large }) };
    assert.deepEqual(await shownOf(storage), shown);
  }
  const both = () => ({ small: copy("small", 1), large: copy("large", 2) });
  assert.deepEqual(await shownOf(both(), false), ["small"]);
  assert.deepEqual(await shownOf(both(), true, true), ["small"]);
});

test("a list too long for the small storage comes back from the large one", async () => {
  const storage: Storage = { small: { codes: "old", saved_at: 2000 }, isSmallFull: true };
  const kept = keep(storage);
  await kept.load(
    () => {},
    () => true,
  );
  // The clock may have been set back since.
  assert.equal(await kept.save({ codes: "long" }), "");
  assert.equal(await kept.save({ codes: "longer" }), "");
  assert.deepEqual(storage.large, { codes: "longer", saved_at: 2002 });
  assert.deepEqual(await shownOf(storage), ["old", "longer"]);
  storage.isLargeBroken = true;
  assert.equal(await kept.save({ codes: "lost" }), "no room");
  storage.isSmallFull = false;
  const long = "x".repeat(300_000);
  assert.equal(await kept.save({ codes: long }), "");
  assert.equal(storage.small?.codes, long);
});
