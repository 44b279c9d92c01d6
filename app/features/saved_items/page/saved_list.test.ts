import assert from "node:assert/strict";
import { test } from "node:test";
import type { SerialBookmark } from "../shared/index.ts";
import { bookmarkInFolder, folderPath, folderProblem } from "../shared/index.ts";
import {
  foldersOf,
  itemsInView,
  newBookmark,
  type Selection,
  selectedItems,
  serialLines,
} from "./saved_list.ts";

const item = (name: string, group: string, serial = `@U${name}`): SerialBookmark => ({
  ...newBookmark({ name, group, serial }),
  id: name,
});
const namesOf = (items: readonly SerialBookmark[]) => items.map(({ name }) => name).join(" ");

test("a typed folder is written in one way, and refused where nobody could find it again", () => {
  const cases: [typed: string, path: string, isRefused?: true][] = [
    [" Long  Guns/Snipers ", "Long Guns / Snipers"],
    ["a".repeat(180), "a".repeat(180)],
    ["a".repeat(181), "a".repeat(181), true],
    ["All", "All", true],
    ["All / Old", "All / Old"],
    ["A//B", "A /  / B", true],
    ["/", " / ", true],
    [" ", "", true],
  ];
  for (const [typed, path, isRefused = false] of cases) {
    assert.equal(folderPath(typed), path);
    assert.equal(folderProblem(path) !== "", isRefused, typed);
  }
});

test("a folder holds its subfolders, but no sibling that begins alike", () => {
  const cases: [group: string, folder: string, isInside: boolean][] = [
    ["Weapons / Shotguns", "Weapons", true],
    ["Weapons/Shotguns", "Weapons / Shotguns", true],
    ["Weapons / Shotguns Old", "Weapons / Shotguns", false],
    ["Weapons", "Weapons / Shotguns", false],
    ["", "Default", true],
  ];
  for (const [group, folder, isInside] of cases) assert.equal(bookmarkInFolder(group, folder), isInside);
});

test("the folders are those that were made, those of the items, and all above them", () => {
  const list = {
    bookmarks: [
      item("a", "Weapons / Shotguns"),
      item("b", "Weapons/Shotguns"),
      item("c", "Loot / Old / Best"),
      item("d", ""),
    ],
    folders: ["Loot - New", "Empty", "Weapons/Shotguns"],
  };
  assert.deepEqual(
    [...foldersOf(list)],
    [
      ["Default", 1],
      ["Empty", 0],
      ["Loot", 1],
      ["Loot / Old", 1],
      ["Loot / Old / Best", 1],
      ["Loot - New", 0],
      ["Weapons", 2],
      ["Weapons/Shotguns", 2],
    ],
  );
});

test("items are found by name, folder, code, and what the game calls them", () => {
  const items = [item("Boomer", "Weapons / Shotguns", "@UXy"), item("Loot 1", "Loot", "@Uqq\n@Urr")];
  const cases: [folder: string, search: string, found: string][] = [
    ["All", " ", "Boomer Loot 1"],
    ["Weapons", "", "Boomer"],
    ["All", " BOOM", "Boomer"],
    ["All", "shotguns", "Boomer"],
    ["All", "@urr", "Loot 1"],
    ["All", "thornwick", "Boomer"],
    ["Loot", "thornwick", ""],
  ];
  for (const [folder, search, found] of cases) {
    const nameOnCard = (serial: string) => (serial === "@UXy" ? "Bolted Thornwick" : undefined);
    const inView = itemsInView(items, { folder, search, nameOnCard });
    assert.equal(namesOf(inView), found, search);
  }
});

test("only what is in view is selected; the item in the form stands in for nothing checked", () => {
  const inView = [item("a", ""), item("b", "")];
  const cases: [checked: string[], active: string, isMultiple: boolean, selected: string][] = [
    [["b", "elsewhere"], "a", false, "b"],
    [["elsewhere"], "a", false, "a"],
    [[], "elsewhere", false, ""],
    [[], "a", true, ""],
  ];
  for (const [checked, active, isMultiple, selected] of cases) {
    const selection: Selection = { checked: new Set(checked), active, isMultiple };
    assert.equal(namesOf(selectedItems(inView, selection)), selected);
  }
  assert.deepEqual(serialLines([item("a", "", " @Ua\r\n\n@Ub ")]), ["@Ua", "@Ub"]);
});
