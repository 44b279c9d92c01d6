import assert from "node:assert/strict";
import { test } from "node:test";
import { pins } from "../../../page/actions/pins.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { describeCommand, describeValues } from "./command_words.ts";
import type { RecordedCommand } from "./menu.ts";

test("a command is told as a player would say it, however much it was sent with", () => {
  const pin = (action: string, slotLabel: (payload: Payload) => string) =>
    pins.set({} as Element, { action, slotLabel });
  pin("travel_to_map", ({ travel_map }) => (travel_map === "Moor_P" ? "The Moor" : String(travel_map)));
  pin("dev_spawner_clear", () => "Clear Spawned Actors");
  const settings = { rarity_common_percent: 100, rarity_rare_percent: 5, text: "x".repeat(40), none: null };
  const cases: [command: RecordedCommand, told: string][] = [
    [{}, "none"],
    [{ action: "max_all", label: "Max" }, "Max"],
    [{ action: "rarity_apply", label: "Rarity", payload: settings }, "Rarity"],
    [
      { action: "give_serial_local", payload: { serial_text: "@Ua\n\n@Ub", serial_level: 70 } },
      "Give to me: 2 items",
    ],
    [{ action: "give_serial_all", payload: { serial_text: "@Ua" } }, "Give to all players: 1 item"],
    [{ action: "location_bookmark_go", label: "Go", payload: { bookmark_name: "My_spot" } }, "Go: “My_spot”"],
    [
      { action: "travel_to_map", label: "Travel To Map", payload: { travel_map: "Moor_P" } },
      "Travel: The Moor",
    ],
    [{ action: "travel_to_map", label: "Travel To Map", payload: { travel_map: "New_P" } }, "Travel To Map"],
    [{ action: "dev_spawner_clear", label: "Clear", payload: settings }, "Clear Spawned Actors"],
  ];
  for (const [command, told] of cases) assert.equal(describeCommand(command, "none"), told);
});

test("what a slot would keep of a command is told as the game has it, without what has words of its own", () => {
  const cases: [payload: Payload | undefined, told: string][] = [
    [undefined, ""],
    [{ currency_kind: "cash", amount: 5 }, ""],
    [{ serial_text: "@Ua", serial_level: 70 }, "serial_level=70"],
    [
      { a: "x".repeat(30), b: [{ c: 1 }], d: null, e: true, f: 0 },
      `a=${"x".repeat(28)}, b=[{"c":1}], d=null, e=true, …`,
    ],
  ];
  for (const [payload, told] of cases) assert.equal(describeValues({ ...(payload && { payload }) }), told);
});
