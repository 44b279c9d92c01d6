import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import { foldersOf, savedFields, withCodes } from "./saved_codes.ts";

const saved = (id: string, fields: Parameters<typeof codeEntry>[0], time: string) => ({
  ...savedFields(codeEntry(fields)),
  id,
  created_at: time,
  updated_at: time,
});

test("a code that is saved already keeps its place, name and folder, and gets what the catalog says now", () => {
  const own = {
    ...saved("mine", { serial: "@Ua", rarity: "Rare", notes: "old" }, "then"),
    name: "My gun",
    group: "",
  };
  const other = saved("other", { serial: "@Ub" }, "then");
  const list = { bookmarks: [own, other], folders: ["Empty"] };
  const codes = [
    saved("new1", { serial: "@Ua", name: "Thornwick", type: "SMG", rarity: "Legendary" }, "now"),
    saved("new2", { serial: "@Uc", name: "Longtide", listing: "Legit", tags: ["Fire", "Raid"] }, "now"),
  ];

  const { bookmarks, folders } = withCodes(list, codes);
  const [first, second, third] = bookmarks;
  assert.deepEqual(folders, ["Empty"]);
  assert.equal(second, other);
  assert.deepEqual(
    [first?.id, first?.name, first?.group, first?.rarity, first?.notes, first?.created_at, first?.updated_at],
    ["mine", "My gun", "SMG", "Legendary", "", "then", "now"],
  );
  assert.deepEqual([third?.id, third?.group, third?.tags], ["new2", "Legit", "Fire, Raid"]);
  assert.equal(bookmarks.length, 3);
  assert.deepEqual(foldersOf(codes, bookmarks), ["SMG", "Legit"]);
  // Made again, as a list that has changed meanwhile wants it, it comes to the same.
  assert.deepEqual(withCodes({ bookmarks, folders }, codes).bookmarks, bookmarks);
});
