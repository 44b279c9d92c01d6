import assert from "node:assert/strict";
import { test } from "node:test";
import { meetParty, memberOf } from "./members.ts";

test("whoever is meant stays the same one, whatever becomes of his slot, and nobody takes his place", () => {
  /** In the order of their slots, beside the user himself. */
  const meet = (...names: string[]) => meetParty(["Alice", ...names].map((name, index) => ({ index, name })));
  const cases: [meant: string, parties: string[][], now: string][] = [
    [
      "1|Bob",
      [
        ["Bob", "Cara"],
        ["Cara", "Bob"],
      ],
      "2|Bob",
    ],
    ["1|Bob", [["Bob", "Cara"], ["Cara"]], ""],
    ["1|Bob", [["Bob"], ["Cara"], ["Cara", "Dan", "Bob"]], "3|Bob"],
    // He may join later.
    ["Bob", [["Cara"], ["Cara", "bob"]], "2|bob"],
    // Of two with one name, another one may have come into his slot.
    [
      "1|Bob",
      [
        ["Bob", "Bob"],
        ["Bob", "Bob", "Cara"],
      ],
      "1|Bob",
    ],
    ["1|Bob", [["Bob", "Bob"], ["Bob"]], ""],
    ["1|Bob", [["Bob", "Bob"], ["Bob"], ["Bob", "Bob"]], ""],
    ["1|Bob", [["Bob"], ["Bob", "Bob"]], "1|Bob"],
    // Until his name has come, his slot says who he is.
    [
      "2",
      [
        ["Bob", ""],
        ["Bob", "Dan"],
        ["Dan", "Bob"],
      ],
      "1|Dan",
    ],
    [
      "2",
      [
        ["Bob", "", "Eve"],
        ["Bob", "Eve"],
      ],
      "",
    ],
    ["2", [["Bob", ""], ["Bob"], ["Bob", "Dan"]], ""],
  ];
  for (const [meant, [first = [], ...later], now] of cases) {
    meet(...first);
    const member = memberOf(meant);
    for (const names of later) {
      meet(...names);
      // While a map loads, nobody is there.
      const { value } = member;
      meetParty([]);
      assert.equal(member.value, "");
      meet(...names);
      assert.equal(member.value, value);
    }
    assert.equal(member.value, now, `${meant} in ${JSON.stringify([first, ...later])}`);
  }
});
