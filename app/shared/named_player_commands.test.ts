import assert from "node:assert/strict";
import { test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import { perform, startGameState } from "../../practice/state.ts";
import { isForNamedPlayer } from "./named_player_commands.ts";

/** What the commands need that do something to a player, but for who he is. */
const PAYLOAD = {
  amount: 1,
  backpack_size: 50,
  bank_size: 50,
  currency_kind: "cash",
  enabled: true,
  level: 50,
  loot_radius_m: 500,
  loot_scope: "selected",
  serial_text: "@Ugr$ZCm/&tH!t{KgK/Shxu>k",
  slot: 0,
  xp_track: "player",
};

const start = startGameState(["Alice", "Bob", "Cara"]);

/** All that comes of it, whoever is named afterwards. */
function outcomeFor(selected_player: string, action: string) {
  const state = { ...structuredClone(start), selected_player };
  const reply = perform(state, action, PAYLOAD, 0);
  return { reply, state: { ...state, selected_player: "" } };
}

test("whatever hits another player once another one is named is known as for the named player", () => {
  const hitsNamed = Object.keys(start.quick_menu.catalog).filter(
    (action) => !isDeepStrictEqual(outcomeFor("Bob", action), outcomeFor("Cara", action)),
  );
  assert.ok(hitsNamed.includes("kick_player") && hitsNamed.includes("movement_delete_ground_items"));
  const unknown = hitsNamed.filter((action) => !isForNamedPlayer({ action, payload: PAYLOAD }));
  assert.deepEqual(unknown, [], "Each needs its row in named_player_commands.ts");
});
