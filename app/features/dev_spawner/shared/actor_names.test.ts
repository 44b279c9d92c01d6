import assert from "node:assert/strict";
import { test } from "node:test";
import {
  devActorDerivedLabel,
  devActorLooksLikeCharacter,
  devActorLooksLikeInteractiveObject,
} from "./actor_names.ts";

test("a key without a name is called by its words", () => {
  const labels = {
    Char_TED_Turret_Hover: "TED Turret Hover",
    ActorDef_EFM1_BoomstickPickup: "Actor Def EFM1 Boomstick Pickup",
    BPChar_OldGuard: "Old Guard",
    BPCharlie: "Charlie",
    char_catapex: "catapex",
    IO2Lantern: "2 Lantern",
    Airstrike: "Airstrike",
    Iodine_Jar: "Iodine Jar",
    " Char_ ": "Char",
    Char_: "Char_",
    AI: "AI",
  };
  for (const [key, label] of Object.entries(labels)) assert.equal(devActorDerivedLabel(key), label, key);
});

test("a key says whether it stands for somebody or something", () => {
  const kinds: Record<string, [boolean, boolean]> = {
    char_catapex: [true, false],
    TESTChar_Straw: [true, false],
    Charlie: [false, false],
    IO_Chest: [false, true],
    io_chest: [false, true],
    Io_chest: [false, false],
    BP_InteractiveLamp: [false, true],
  };
  for (const [key, kind] of Object.entries(kinds)) {
    assert.deepEqual([devActorLooksLikeCharacter(key), devActorLooksLikeInteractiveObject(key)], kind, key);
  }
});
