import assert from "node:assert/strict";
import { test } from "node:test";
import { bindSavedCardTitle, savedCardNames } from "./card_names.ts";

function shown(item: object) {
  const card = Object.assign(new EventTarget(), { isConnected: true }) as unknown as HTMLElement;
  const title = { textContent: "", title: "" } as HTMLElement;
  bindSavedCardTitle(card, title, item);
  const tell = (serial: string, name: string) =>
    card.dispatchEvent(
      new CustomEvent("zorv-card-name", { detail: { serial, name, source: "Game card" as const } }),
    );
  return { title, tell };
}

test("an item that nobody has named takes the name of its own card, and is known by it from then on", () => {
  const item = { serial: "@Ua", name: "Saved item 3" };
  const { title, tell } = shown(item);
  for (const [serial, name] of [
    ["@Ub", "Another item's"],
    ["@Ua", " "],
  ] as const) {
    tell(serial, name);
    assert.deepEqual(title, { textContent: "Saved item 3", title: "Saved item 3" });
  }
  tell("@Ua", " Thornwick ");
  const named = { textContent: "Thornwick", title: "Thornwick" };
  assert.deepEqual([title, shown(item).title], [named, named]);
  assert.deepEqual([...savedCardNames.keys()], ["@Ua"]);
  assert.equal(shown({ serial: "@Uc" }).title.textContent, "Untitled Serial");
  const own = shown({ serial: "@Ua", name: "My best gun" }).title;
  assert.deepEqual(own, { textContent: "My best gun", title: "My best gun\nThornwick" });
});
