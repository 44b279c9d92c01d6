import assert from "node:assert/strict";
import { test } from "node:test";
import type { AfkLobbySelection } from "../shared/index.ts";
import { fields, type Loose, readValue, type Shown } from "./fields.ts";

test("a selection of an older version, or of the game, is shown as it was meant", () => {
  const cases: [selection: Loose, field: keyof AfkLobbySelection, shown: Shown][] = [
    [{}, "sdu", false],
    [{ sdu: "true" }, "sdu", false],
    [{}, "auto_accept", true],
    [{ auto_accept: false }, "auto_accept", false],
    [{}, "cash_amount", "2147483647"],
    [{ mayhem_amount: 0 }, "mayhem_amount", "0"],
    [{ kick_delay_minutes: "" }, "kick_delay_minutes", ""],
    [{ kick_delay_minutes: null }, "kick_delay_minutes", "0"],
    [{ random_count: 0 }, "random_count", "70"],
    [{ serial_level: "many" }, "serial_level", "70"],
    [{ loot_mode: "random" }, "loot_mode", "all"],
    [{ loot_mode: "random70" }, "loot_mode", "random70"],
    [{ serials: ["@Ua", "@Ub"] }, "codes", "@Ua\n@Ub"],
    [{ serials: ["@Ua"], codes: "" }, "codes", ""],
    [{ guaranteed_serials: ["@Ua"] }, "guaranteed_codes", "@Ua"],
    [{}, "codes", undefined],
    // A lobby that runs without them gives the guests none of the player's own, and kicks his friends.
    [{}, "guaranteed_codes", ""],
    [{}, "kick_exempt_names", ""],
  ];
  for (const [selection, name, shown] of cases) {
    assert.equal(fields[name](selection[name], selection), shown, `${name} of ${JSON.stringify(selection)}`);
  }
});

test("an empty delay is told from none, and any other number counts as 0 when it is missing", () => {
  const empty = { type: "number", value: "" };
  assert.equal(readValue("kick_delay_minutes", empty), "");
  assert.equal(readValue("level_amount", empty), 0);
  assert.equal(readValue("codes", { type: "textarea", value: " @Ua\n" }), " @Ua\n");
});
