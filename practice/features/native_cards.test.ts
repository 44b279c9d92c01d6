/*
 * Checks that cards are built from item codes with the right name, and that refusals reach the
 * caller. One state serves both tests: the session read from the status must come back with each
 * card. The refusal set in the second test stays in that state, so the test that builds cards has
 * to come first.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { fromNativeWidget } from "../../app/features/item_cards/host/capture/native_widget_card_model.ts";
import { perform, startGameState } from "../state.ts";
import { codeOfText } from "./item_codes.ts";
import { backpackFor, gearFor } from "./items.ts";

const state = startGameState(["Alice", "Bob"]);
const build = (serial: string) => perform(state, "native_card_preview", { serial }, 0);

test("the game builds a card for every item that it or the application knows", () => {
  const { session } = perform(state, "native_card_preview_status", {}, 0);
  assert.match(String(session), /^\w{32}$/);
  const cases = [...backpackFor("Alice", 45), ...gearFor("Bob")].map(
    ({ serial = "", display_name = "" }) => [serial, display_name] as const,
  );
  for (const [text, name] of [
    ["13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|", "Bolted Weighty Thornwick"],
    ["501, 0, 1, 70| 2, 1|| {1} {2} {3} {506:[1 1 1 1 1]}|", "Mossy Plated Plated Plated Plated Hedgehold"],
    ["99999, 0, 1, 50|| {1}|", "Uncommon Assault Rifle"],
  ] as const) {
    // These are written as text and need coding first; the backpack and gear already carry their
    // serials.
    cases.push([codeOfText(text), name]);
  }
  for (const [serial, name] of cases) {
    const reply = build(serial);
    assert.deepEqual([reply.serial, reply.session], [serial, session]);
    assert.equal(fromNativeWidget(reply.widget).name, name);
  }
});

test("no card is built of what is no code, nor when the game refuses", () => {
  assert.equal(build("@Urubbish!").ok, false);
  // From here on, a code made the same way as above gets this text back instead of a card.
  state.card_export.refusal = "New game cards require a solo session";
  assert.equal(build(codeOfText("13, 0, 1, 50|| {1}|")).message, state.card_export.refusal);
});
