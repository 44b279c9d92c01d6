import assert from "node:assert/strict";
import { test } from "node:test";
import type { AfkLobbySelection } from "../shared/index.ts";
import { fields, readValue } from "./fields.ts";
import { startProblem } from "./start_checks.ts";

/** What the form holds when nobody has chosen anything. */
const untouched = Object.fromEntries(
  Object.entries(fields).map(([name, shown]) => {
    const value = shown(undefined, {}) ?? "";
    const isNumber = typeof value === "string" && /^\d+$/.test(value);
    const type = typeof value === "boolean" ? "checkbox" : isNumber ? "number" : "text";
    return [name, readValue(name, { type, value: String(value), checked: value === true })];
  }),
) as unknown as AfkLobbySelection;

const newest = {
  host_test_supported: true,
  god_mode_supported: true,
  boost_amounts_supported: true,
  cleanup_rewards_supported: true,
  guaranteed_loot_supported: true,
  random_count_supported: true,
  mayhem_supported: true,
  vault_card_levels_supported: true,
  kick_exempt_names_supported: true,
  kick_delay_supported: true,
  item_level_override_supported: true,
  loot_modes: ["random70"],
  bulk_loot_password_required: true,
};

test("a lobby is not started with what makes no sense, or what the game's mod would pass over", () => {
  const loot = { loot: true, codes: "@Ua" };
  const cases: [chosen: Partial<AfkLobbySelection>, old: string, now: string, isTest?: boolean][] = [
    [{}, "", ""],
    [{ god_mode: true }, "AFK God Mode", ""],
    [{ loot: true, codes: " \n" }, "both loot lists are empty", "both loot lists are empty"],
    [
      { mayhem_amount: 21 },
      "Target Mayhem rank must be",
      "Target Mayhem rank must be a whole number from 1 to 20.",
    ],
    [{ level_amount: 1.5 }, "Target character level must be", "Target character level must be"],
    [{ cash: true, cash_amount: 1000 }, "custom AFK boost amounts", ""],
    [{ cash: false, cash_amount: 1000 }, "", ""],
    [{}, "testing AFK on yourself", "", true],
    [{ cleanup_rewards: true }, "reward cleanup", ""],
    [{ loot: true, guaranteed_codes: "@Ub" }, "guaranteed items", ""],
    [loot, "password-protected", ""],
    [{ ...loot, loot_mode: "random70" }, "random 70", ""],
    [{ mayhem: true }, "Mayhem requires", ""],
    [{ vault_levels: true }, "Vault card levels", ""],
    [{ auto_kick: true, kick_exempt_names: "Bob" }, "Protected SHiFT names", ""],
    [{ kick_exempt_names: "Bob" }, "", ""],
    [{ auto_kick: true }, "", ""],
    [{ auto_kick: true, kick_delay_minutes: "" }, "Auto-kick delay must", "Auto-kick delay must"],
    [{ auto_kick: true, kick_delay_minutes: "" }, "yourself", "", true],
    [{ auto_kick: true, kick_delay_minutes: 5 }, "auto-kick delay", ""],
    [{ ...loot, serial_override_level: true }, "password", ""],
  ];
  for (const [change, old, now, isTest = false] of cases) {
    const chosen = { ...untouched, ...change };
    for (const [lobby, problem] of [
      [{}, old],
      [newest, now],
    ] as const) {
      const told = startProblem({ chosen, lobby, isTest });
      assert.ok(problem ? told.includes(problem) : !told, `${JSON.stringify(change)}: ${told}`);
    }
  }
});
