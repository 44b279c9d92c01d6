/*
 * Checks the practice game's state through the same three functions throughout: one starts it with
 * a party, one performs an action, one tells the status. Time is a number that each test moves by
 * hand, so deliveries and bulk runs advance without waiting. Tests perform actions, move the clock
 * where work takes time, and then compare replies, status or the state itself. Each test starts a
 * game of its own, so none depends on another's outcome. Where an inventory is compared from place
 * 24 on, the 24 items that a player starts with are skipped.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { InventorySnapshot } from "../app/features/inventory/shared/inventory.ts";
import type { Payload } from "./feature.ts";
import { backpackFor } from "./features/items.ts";
import { perform, startGameState, statusOf } from "./state.ts";

/**
 * Alice comes first and is therefore the host. The helpers read `game.now` when they are called,
 * so raising it is all that a test does to let time pass.
 */
function play() {
  const state = startGameState(["Alice", "Bob", "Cara"]);
  const game = {
    state,
    now: 1_000_000,
    status: () => statusOf(state, game.now),
    do: (action: string, payload: Payload = {}) => perform(state, action, payload, game.now),
    read: (target_player: string) =>
      game.do("read_inventory", { target_player }).inventory as Pick<
        InventorySnapshot,
        "equipped" | "backpack"
      >,
  };
  return game;
}

// The part before the first bar is a slot and the rest a name, which may contain bars itself.
// Names match without regard to case.
test("a target is a name first and a slot only without one", () => {
  const game = play();
  game.state.players = [
    { index: 0, name: "Alice" },
    { index: 1, name: "bob" },
    { index: 2, name: "A|B" },
  ];
  // "2|Bob" finds bob although he is in slot 1, and "2|Cara" finds nobody although slot 2 is
  // taken: a name that fails doesn't fall back to its slot. A bare "2" does choose the slot.
  for (const [target, selected] of [
    ["2|Bob", "bob"],
    ["0|A|B", "A|B"],
    ["alice", "Alice"],
    ["2", "A|B"],
    ["2|Cara", undefined],
    ["7", undefined],
    ["", undefined],
  ]) {
    const reply = game.do("set_target_player", { target_player: target });
    assert.equal(reply.selected_player, selected, target);
    assert.equal(reply.ok, selected !== undefined, target);
  }
});

// These names are awkward as keys of a plain object, as a text with a bar, and as something that
// looks like a slot.
test("a player may have any name", () => {
  const names = ["__proto__", "1|2", "7"];
  const state = startGameState(["Alice", ...names]);
  for (const [at, name] of names.entries()) {
    // The order counts: the later actions work on the player selected first, and there is nothing
    // to undo before the backpack was emptied.
    for (const [action, payload] of Object.entries({
      set_target_player: { target_player: `${at + 1}|${name}` },
      max_currency: {},
      chaos_empty_backpack: { serials: backpackFor(name, 1).map(({ serial }) => serial) },
      chaos_undo_empty_backpack: {},
    })) {
      assert.equal(perform(state, action, payload, 0).ok, true, `${action} for ${name}`);
    }
    assert.equal(statusOf(state, 0).selected_player, name);
  }
});

// The first attempt fails because nobody is selected, the second because Alice is the host.
test("the selected player can be kicked, the host never", () => {
  const game = play();
  assert.equal(game.do("kick_player").ok, false);
  game.do("set_target_player", { target_player: "0|Alice" });
  assert.equal(game.do("kick_player").ok, false);
  game.do("set_target_player", { target_player: "1|Bob" });
  assert.equal(game.do("kick_player").ok, true);

  const { players, selected_player, selected_player_index } = game.status();
  assert.deepEqual(
    players?.map(({ name }) => name),
    ["Alice", "Cara"],
  );
  // The selection goes with the kicked player, instead of passing to whoever moves up into his
  // slot.
  assert.deepEqual([selected_player, selected_player_index], ["", null]);
});

// The state holds, for each feature, the names of those who have it. Switching on for all and off
// for Bob leaves Alice and Cara; off for everyone but the host leaves Alice.
test("gameplay toggles reach the players who are meant", () => {
  const game = play();
  const toggle = (feature: string, enabled: boolean, scope?: string, player?: string) =>
    game.do("farming_lab", { op: "set", feature, enabled, target_scope: scope, target_player: player }).ok;

  assert.equal(toggle("god_mode", true, "all"), true);
  assert.equal(toggle("god_mode", false, "selected", "1|Bob"), true);
  assert.deepEqual(game.state.toggles.god_mode, ["Alice", "Cara"]);
  assert.equal(toggle("god_mode", false, "nonhost"), true);
  assert.deepEqual(game.state.toggles.god_mode, ["Alice"]);
  // Without a scope, the toggle reaches the whole party.
  assert.equal(toggle("vendor_refresh", true), true);
  assert.equal(game.state.toggles.vendor_refresh?.length, 3);

  // An unknown player and an unknown feature are both refused.
  assert.equal(toggle("god_mode", true, "selected", "1|Zoe"), false);
  assert.equal(toggle("flying", true, "all"), false);
  game.do("farming_lab", { op: "off" });
  assert.ok(Object.values(game.state.toggles).every((names) => names.length === 0));
});

// The password was part of the payload, but the remembered command, which may end up in the menu,
// has to be without it.
test("the Quick Menu keeps what is assigned, and what was done can be pinned without its password", () => {
  const game = play();
  const slotOne = { page: 1, slot: 20, label_mode: "basic", custom_label: "" };
  game.do("give_serial_all", { serial_text: "@Ua", bulk_loot_password: "secret" });
  const last = game.state.last_command;
  assert.deepEqual(last, {
    action: "give_serial_all",
    label: "Give Serial All",
    payload: { serial_text: "@Ua" },
  });

  const assigned = { ...slotOne, action: last?.action, command_payload: last?.payload };
  assert.equal(game.do("quick_menu_assign_slot", assigned).revision, 2);
  assert.deepEqual(game.state.quick_menu.layout.pages[1]?.[20]?.payload, { serial_text: "@Ua" });
  // Strict equality on objects asks for the very same object, so a new command with equal content
  // would fail here too.
  assert.equal(game.state.last_command, last, "arranging the menu is no command to pin");

  // Each case spoils one field of an assignment that was accepted before, so the refusal can be
  // put down to that field. Slot 20 was fine, 21 is not.
  for (const wrong of [{ slot: 21 }, { page: 5 }, { page: undefined }, { action: "quick_menu_clear_page" }]) {
    assert.equal(game.do("quick_menu_assign_slot", { ...assigned, ...wrong }).ok, false);
  }
  // An empty action clears the slot, which then holds null.
  game.do("quick_menu_assign_slot", { ...slotOne, action: "", command_payload: {} });
  assert.equal(game.state.quick_menu.layout.pages[1]?.[20], null);
});

// "Camp" was not saved here and can still be visited, so it is there from the start. The
// comparison after it relies on the position being replaced: `farm` would change along if the same
// object were altered.
test("saved positions, vehicles and combat settings are kept for whom they are meant", () => {
  const game = play();
  game.do("location_bookmark_save", { bookmark_name: "Farm" });
  const farm = game.state.position;
  game.do("location_bookmark_go", { bookmark_name: "Camp" });
  assert.notDeepEqual(game.state.position, farm);
  game.do("location_bookmark_go", { bookmark_name: "Farm" });
  assert.deepEqual(game.state.position, farm);
  assert.equal(game.do("location_bookmark_delete", { bookmark_name: "Farm" }).ok, true);
  assert.equal(game.do("location_bookmark_go", { bookmark_name: "Farm" }).ok, false);

  assert.equal(game.do("vehicle_spawn", { vehicle_id: "", scope: "all" }).ok, false);
  game.do("vehicle_spawn", { vehicle_id: "runner_basic", scope: "others" });
  // With nobody selected, the others are all but the host.
  assert.deepEqual([...game.state.vehicles.keys()], ["Bob", "Cara"]);

  const tuning = {
    damage_dealt: 5,
    damage_taken: 0,
    ammo_regen: 2,
    repair_kit_max: 9,
    repair_kit_cooldown: 1,
  };
  // Undefined means that the player was never tuned, which differs from the 1 that a reset leaves.
  const damage = () => ["Alice", "Bob"].map((name) => game.state.combat_tuning.get(name)?.damage_dealt);
  game.do("combat_tuning_apply", { ...tuning, scope: "others" });
  assert.deepEqual(damage(), [undefined, 5]);
  // The second call sends no numbers: it takes those applied last, and so Alice gets her 5 as
  // well. The reset then reaches Bob but not her.
  game.do("combat_tuning_reapply", { scope: "all" });
  game.do("combat_tuning_reset", { scope: "others" });
  assert.deepEqual(damage(), [5, 1]);
});

// One step takes 400 ms here. The first delivery has two codes and ends at 800 ms, the second has
// one and ends at 1200 ms, because it waits for its turn.
test("long work goes on with the clock: deliveries in turn, one challenge run at a time", () => {
  const game = play();
  const delivery = () => game.status().serial_delivery as Record<string, unknown>;
  const run = () => game.status().challenge_bulk as Record<string, unknown>;
  // Blank lines and the carriage return don't count as codes: 50 percent after one step shows that
  // there are two.
  game.do("give_serial_nonhost", { serial_text: "@Ua\n\n@Ub\r\n" });
  game.do("give_serial_local", { serial_text: "@Uc" });
  game.do("complete_challenges", { challenge_ids: ["a", "b", "c", "d"] });
  // Unlike deliveries, a second challenge run isn't queued but refused while the first is active.
  assert.equal(game.do("complete_challenges_all").ok, false);

  game.now += 400;
  assert.deepEqual([delivery().percent, delivery().target_label], [50, "Bob, Cara"]);
  assert.deepEqual([run().active, run().steps_done, run().steps_total], [true, 1, 4]);
  game.now += 400;
  assert.deepEqual([delivery().active, delivery().target_label], [true, "Alice"]);
  assert.equal(game.do("complete_challenges_cancel").active, false);
  game.now += 400;
  assert.deepEqual([delivery().active, delivery().complete], [false, true]);
});

// Without a selected player there is nobody to level, and the status has no readings to offer.
test("levels and money stay with the player who got them, and the named player's are told", () => {
  const game = play();
  const reading = () => game.status().player_readback as Record<string, unknown>;
  assert.equal(game.do("set_level", { xp_track: "player", level: 50 }).ok, false);
  assert.deepEqual(reading(), { available: false });

  game.do("set_target_player", { target_player: "1|Bob" });
  game.do("set_level", { xp_track: "player", level: 50 });
  game.do("set_level", { xp_track: "vaultcard_xp_3", level: 9 });
  game.do("give_currency", { currency_kind: "vaultcard2", amount: 7 });
  const { name, sampled_at, level, currencies, vault_cards } = reading() as ReturnType<typeof reading> & {
    currencies: Record<string, number>;
    vault_cards: unknown[];
  };
  // The reading's time is in seconds: 1,000,000 ms become 1000. The cards count from 1 and the
  // list from 0, so card 3 is at place 2.
  assert.deepEqual([name, sampled_at, level, currencies.VaultCard02_Tokens], ["Bob", 1000, 50, 7]);
  assert.deepEqual(vault_cards[2], { card: 3, rank: 9, active: false });

  // Nobody has the index 8, so two succeed and one fails, and a single failure makes the whole
  // reply not ok. Bob wasn't in the list and keeps his level 50.
  const { ok, ok_count, fail_count } = game.do("max_all", { party_indices: [0, 2, 8] });
  assert.deepEqual([ok, ok_count, fail_count], [false, 2, 1]);
  assert.equal(reading().level, 50);
  game.do("set_target_player", { target_player: "2|Cara" });
  assert.equal(reading().level, 70);
});

// Both commands carry three codes at 400 ms each. The first ends at 1200 ms, and the second, which
// is for everyone, starts after it.
test("what is given lands in every backpack that is meant, step by step, at the level asked for", () => {
  const game = play();
  const levels = (player: string) =>
    game
      .read(player)
      .backpack.slice(24)
      .map(({ level }) => level);
  // The text mixes a written-out code with two serials, the last of them behind a backtick, which
  // must not become part of it.
  const serial_text = `269, 0, 1, 33| 2, 1949|| {1} {7} {243:104}|\n@Uaaa \`@Ubbb`;
  // The level 60 is sent here too, but without the override the items keep their own.
  game.do("give_serial_nonhost", { serial_text, serial_override_level: false, serial_level: 60 });
  game.do("give_serial_all", { serial_text, serial_override_level: true, serial_level: 60 });
  assert.deepEqual(levels("1|Bob"), []);
  game.now += 800;
  assert.deepEqual(levels("1|Bob"), [33, 1]);
  game.now += 800;
  // At 1600 ms the second delivery has made one step: Alice has her first item, while Cara has the
  // three from before and one raised to 60.
  assert.deepEqual([levels("0|Alice"), levels("2|Cara")], [[60], [33, 1, 1, 60]]);
  game.now += 800;
  const [converted, named, marked, raised] = game.read("1|Bob").backpack.slice(24);
  assert.deepEqual(
    [converted, named, marked].map((item) => item?.serial),
    ["@Ugr$ZCm/&tH!t{KgK/Shxu>k", "@Uaaa", "@Ubbb"],
  );
  // The new level changes the serial but not the rarity. After 24 items at the start and three
  // delivered ones, the fourth has the index 27.
  assert.notEqual(raised?.serial, converted?.serial);
  assert.deepEqual([raised?.backpack_index, raised?.rarity], [27, converted?.rarity]);
});

// Each recipient has his own count and error, so one who leaves doesn't stop the delivery for the
// rest.
test("who leaves the party half-way gets no more, and his delivery says so", () => {
  const game = play();
  const kick = (target_player: string) => {
    game.do("set_target_player", { target_player });
    assert.equal(game.do("kick_player").ok, true);
  };
  const told = () => {
    const { active, complete, message, last_error, players } = game.status().serial_delivery ?? {};
    const items = players?.map(({ name, submitted, done, error }) => [name, submitted, done, error]);
    return [active, complete, message, last_error, items];
  };
  const bobLeft = "Bob left the party.";
  const bob = ["Bob", 1, false, bobLeft];
  game.do("give_serial_nonhost", { serial_text: "@Ua @Ub @Uc" });
  // The step that is due by now has to count before the kick takes effect, which is why Bob is
  // told to have got one item.
  game.now += 400;
  kick("Bob");
  game.now += 400;
  assert.deepEqual(told(), [true, false, "Delivering item 3 of 3.", bobLeft, [bob, ["Cara", 2, false, ""]]]);
  game.now += 400;
  // One item for Bob and three for Cara make four.
  const outcome = `Delivered 4 item(s). ${bobLeft}`;
  assert.deepEqual(told(), [false, true, outcome, bobLeft, [bob, ["Cara", 3, true, ""]]]);
  // His backpack outlives his leaving, with the 24 from the start and the one that reached him.
  assert.equal(game.state.backpacks.get("Bob")?.length, 25);

  // With its one recipient gone, the delivery ends at once as complete, with nothing submitted and
  // the reason as its message.
  game.do("set_target_player", { target_player: "Cara" });
  game.do("give_serial_selected", { serial_text: "@Ua @Ub @Uc" });
  kick("Cara");
  game.now += 400;
  const caraLeft = "Cara left the party.";
  assert.deepEqual(told(), [false, true, caraLeft, caraLeft, [["Cara", 0, false, caraLeft]]]);
});

// At 400 ms an item, 501 would take over three minutes, so large deliveries have to put several
// into one step. This one is still active after 7 seconds and done after 8.
test("a long delivery takes seconds, and nothing of it is lost or comes twice", () => {
  const game = play();
  const items = backpackFor("Zoe", 501);
  game.do("give_serial_all", { serial_text: items.map(({ serial }) => serial).join("\n") });
  for (let second = 0; second < 8; second++) {
    assert.equal(game.status().serial_delivery?.active, true);
    game.now += 1000;
  }
  assert.equal(game.status().serial_delivery?.active, false);
  // Comparing whole lists also proves the order, beside showing that no item is missing or
  // doubled.
  for (const { name } of game.state.players)
    assert.deepEqual(game.state.backpacks.get(name)?.slice(24), items);
});

// No target means the host, but a target that isn't found is refused and doesn't fall back to him.
test("an inventory is that of the player who is named, and else the host's; older commands tell the same", () => {
  const game = play();
  assert.equal(game.do("read_inventory").reading, "Alice");
  assert.equal(game.do("read_inventory", { target_player: "5|Zoe" }).ok, false);
  const { equipped, backpack } = game.read("1|Bob");
  assert.notDeepEqual(backpack, game.read("0|Alice").backpack);
  const entries = (action: string) =>
    (game.do(action, { target_player: "1|Bob" }).read_serials as { entries: unknown }).entries;
  assert.deepEqual(entries("read_equipped_serials"), equipped);
  assert.deepEqual(entries("read_backpack_serials"), backpack);
});

// The memory is kept for each player, and undoing concerns the one who is selected.
test("what was deleted from a backpack is remembered by player, until it is given back", () => {
  const game = play();
  const memory = () => game.status().deleted_backpack;
  const { backpack } = game.read("1|Bob");
  for (const target of ["1|Bob", "2|Cara"]) {
    game.do("set_target_player", { target_player: target });
    const { equipped, backpack } = game.read(target);
    // The equipped serials are sent along on purpose: they must survive, as the next line checks.
    game.do("chaos_empty_backpack", { serials: [...equipped, ...backpack].map(({ serial }) => serial) });
    assert.deepEqual(game.read(target), { equipped, backpack: [], truncated: false });
  }
  // Cara was selected last, so the first undo is hers. It uses up her memory, and the second finds
  // nothing, although Bob's 24 items are still remembered.
  assert.equal(game.do("chaos_undo_empty_backpack").ok, true);
  assert.equal(game.do("chaos_undo_empty_backpack").ok, false);
  const bob = { index: 1, name: "Bob", count: 24 };
  assert.deepEqual(memory(), { player_count: 1, item_count: 24, players: [bob] });
  game.do("set_target_player", { target_player: "1|Bob" });
  game.do("chaos_undo_empty_backpack");
  assert.deepEqual(game.read("1|Bob").backpack, backpack);

  // Even a single deleted item is remembered, and clearing forgets it without giving it back.
  game.do("chaos_empty_backpack", { serials: [backpack[0]?.serial] });
  game.do("chaos_clear_empty_backpack_memory");
  assert.deepEqual(memory(), { player_count: 0, item_count: 0, players: [] });
});

test("item pools drop loot beside whoever is meant, many of them one after the other until they are stopped", () => {
  const game = play();
  const dropped = () => game.state.ground_loot.filter(({ pool }) => pool);
  const pool = "ItemPool_RareShields";
  const fields = { itempool_count: 3, itempool_level: 50 };
  // An unknown pool, a count of 0 and a level of 71 are each refused.
  for (const wrong of [{ itempool_name: "Shields" }, { itempool_count: 0 }, { itempool_level: 71 }]) {
    assert.equal(game.do("spawn_itempool", { itempool_name: pool, ...fields, ...wrong }).ok, false);
  }
  game.do("set_target_player", { target_player: "Cara" });
  // The anchor decides beside whom the loot lands, here the selected Cara.
  game.do("dev_spawner_set_anchor", { spawn_anchor: "selected" });
  game.do("spawn_itempool", { itempool_name: pool, ...fields });
  const item = { near: "Cara", distance: 2, hidden: false, pool };
  assert.deepEqual(dropped(), [item, item, item]);

  // With 79 known names and an unknown one, the run has 80 steps and one failure.
  const itempool_names = [...Array(79).fill(pool), "Shields"];
  assert.equal(game.status().itempool_bulk, undefined);
  game.do("spawn_itempool_all", { itempool_names, ...fields, itempool_count: 1 });
  assert.equal(game.do("spawn_itempool_all", { itempool_names, ...fields }).ok, false);
  game.now += 4000;
  const { active, steps_done, steps_total, percent } = game.status().itempool_bulk ?? {};
  // A step takes 200 ms, so 4000 ms make 20 of 80, or 25 percent. One drop for each step and the
  // three from before make 23.
  assert.deepEqual([active, steps_done, steps_total, percent, dropped().length], [true, 20, 80, 25, 23]);
  assert.equal(game.do("spawn_itempool_cancel").active, false);
  assert.equal(game.do("spawn_itempool_cancel").ok, false);
  // A cancelled run stays where it was, however much time passes.
  game.now += 60_000;
  assert.equal(game.status().itempool_bulk?.steps_done, 20);

  // A cancelled run doesn't block a new one. Its 80 steps need 16 seconds, and the unknown pool
  // counts as failed without stopping the others.
  game.do("spawn_itempool_all", { itempool_names, ...fields });
  game.now += 60_000;
  const { ok_count, failed_count } = game.status().itempool_bulk ?? {};
  assert.deepEqual([ok_count, failed_count], [79, 1]);
});

// A station brings its map along. Travelling to a map clears the station, so none is left over
// from the map before.
test("the party travels to maps and stations that there are", () => {
  const game = play();
  assert.equal(game.do("travel_to_station", { travel_station: "Tuba_P.BossFightExit" }).ok, true);
  assert.deepEqual(game.state.place, { map: "Tuba_P", station: "Tuba_P.BossFightExit" });
  assert.equal(game.do("travel_to_map", { travel_map: "Nowhere_P" }).ok, false);
  assert.equal(game.do("travel_to_station", { travel_station: "" }).ok, false);
  game.do("travel_to_map", { travel_map: "EmberCoast_P" });
  assert.deepEqual(game.state.place, { map: "EmberCoast_P", station: "" });
});
