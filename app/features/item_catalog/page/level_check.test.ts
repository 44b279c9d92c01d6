import assert from "node:assert/strict";
import { test } from "node:test";
import { withoutStuckCodes } from "./level_check.ts";

const code = (name: string, source = "QEB") => ({ name, source, listing: "Legit" });

test("codes whose level can't be changed are left out, each with its reason", () => {
  const codes = [code("Thornwick"), code(" ", ""), code("Longtide"), code("Milestone")];
  const results = [{ ok: true }, { ok: false }, { ok: false, message: "Bad header" }];
  assert.deepEqual(withoutStuckCodes(codes, results), {
    codes: [codes[0]],
    failures: [
      "2. Selected BL4 code (Legit) - could not decode",
      "3. Longtide (QEB) - Bad header",
      "4. Milestone (QEB) - No decode result returned.",
    ],
  });
});

test("of many failures, eight are listed", () => {
  const codes = Array.from({ length: 12 }, (_, at) => code(`Code ${at}`));
  const { codes: left, failures } = withoutStuckCodes(codes, [{ ok: true }, { ok: true }]);
  assert.equal(left.length, 2);
  assert.equal(failures.length, 9);
  assert.equal(failures.at(-1), "...and 2 more.");
});
