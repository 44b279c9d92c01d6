import assert from "node:assert/strict";
import { test } from "node:test";
import { bindSavedCardTitle, savedCardNames } from "./card_names.ts";

function shown(item: object) {
  const card = Object.assign(new EventTarget(), { isConnected: true }) as unknown as HTMLElement;
  const title = { textContent: "", title: "" } as HTMLElement;
  bindSavedCardTitle(card, title, item, "1. ");
  const tell = (serial: string, name: string) =>
    card.dispatchEvent(
      new CustomEvent("zorv-card-name", { detail: { serial, name, source: "Game card" as const } }),
    );
  return { title, tell };
}

test("a saved item takes the name of its own card, and is known by it from then on", () => {
  const item = { serial: "@Ua", name: "My best gun" };
  const { title, tell } = shown(item);
  for (const [serial, name] of [
    ["@Ub", "Another item's"],
    ["@Ua", " "],
  ] as const) {
    tell(serial, name);
    assert.deepEqual(title, { textContent: "1. My best gun", title: "Saved label: My best gun" });
  }
  tell("@Ua", " Thornwick ");
  const named = { textContent: "1. Thornwick", title: "Game card name\nSaved label: My best gun" };
  assert.deepEqual([title, shown(item).title], [named, named]);
  assert.deepEqual([...savedCardNames.keys()], ["@Ua"]);
  assert.equal(shown({ serial: "@Uc" }).title.textContent, "1. Untitled Serial");
});
