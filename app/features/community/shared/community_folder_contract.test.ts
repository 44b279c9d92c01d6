import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import type { SerialBookmark } from "../../saved_items/shared/index.ts";
import { exportFolder, folderDigest, importFolder, normalize } from "./community_folder_contract.ts";

const item = (fields: object = {}) => ({ name: "A gun", folder: "", serial: "@Ua", ...fields });
const folder = (fields: object = {}) => ({
  version: 1,
  title: "Loot",
  creator: "Zoë",
  items: [item()],
  ...fields,
});

const bookmark = (group: string, serial = "@Ua"): SerialBookmark => {
  const time = "2026-01-02T03:04:05Z";
  return { id: serial, name: serial, group, serial, created_at: time, updated_at: time };
};

const NO_ITEMS = "Choose a folder containing items.";
const PATH = "Invalid subfolder path.";
const wrong = (label: string) => `${label} is empty, too long, or contains control characters.`;

test("a folder that breaks a rule is refused with the reason", () => {
  const cases: [input: unknown, message: string][] = [
    [null, NO_ITEMS],
    [[], NO_ITEMS],
    [folder({ version: "1" }), NO_ITEMS],
    [folder({ items: [] }), NO_ITEMS],
    [folder({ title: 7 }), "Folder title must be text."],
    [folder({ title: " \n" }), wrong("Folder title")],
    [folder({ title: "x".repeat(81) }), wrong("Folder title")],
    [folder({ creator: "a\u0000b" }), wrong("Display name")],
    [folder({ creator: "a\u001fb" }), wrong("Display name")],
    [folder({ creator: undefined }), "Display name must be text."],
    [folder({ description: "x".repeat(2001) }), wrong("Description")],
    [folder({ folders: ["a//b"] }), PATH],
    [folder({ folders: ["a / . / b"] }), PATH],
    [folder({ folders: ["a\\b"] }), PATH],
    [folder({ folders: ["x".repeat(161)] }), wrong("Subfolder")],
    [folder({ items: [item(), item({ folder: "../b" })] }), PATH],
    [folder({ items: [item({ name: "x".repeat(181) })] }), wrong("Item name")],
    ...["@Ua\n@Ub", " @Ua", "@U", "@Ua|b", "Ua", undefined].map((serial): [unknown, string] => [
      folder({ items: [item(), item({ serial })] }),
      "Item 2 is not one encoded @U code.",
    ]),
    [
      folder({ items: Array.from({ length: 17 }, () => item({ serial: `@U${"a".repeat(1024 * 1024)}` })) }),
      "This folder exceeds the 16 MB sharing size. Split it into smaller folders; nothing was uploaded.",
    ],
  ];
  for (const [input, message] of cases) assert.throws(() => normalize(input), { message });
});

test("the same folder has the same text and the same digest, however it was written", async () => {
  const written = {
    items: [
      { serial: "@Ua", more: 1, folder: "Guns/Old ", name: ' \u2028é\ud800"\t' },
      { serial: "@Ua", folder: " Guns / Old", name: "" },
    ],
    folders: ["Guns /Old", "", "Guns/ Old"],
    creator: "Zoë",
    title: ` ${"x".repeat(78)}\ty `,
    version: 1,
    password: "none",
  };
  const text =
    `{"version":1,"title":"${"x".repeat(78)}\\ty","creator":"Zoë","description":"","folders":["Guns / Old",""],` +
    '"items":[{"name":"é\\ud800\\"","folder":"Guns / Old","serial":"@Ua"},' +
    '{"name":"Saved item 2","folder":"Guns / Old","serial":"@Ua"}]}';
  const normal = normalize(written);
  assert.equal(JSON.stringify(normal), text);
  assert.equal(await folderDigest(normal), createHash("sha256").update(text, "utf8").digest("hex"));
  assert.deepEqual(normalize(normal), normal);
});

test("a folder of the saved items is shared with what lies inside it, and nothing else", () => {
  const details = { title: "Mine", creator: "Zoë", description: "" };
  const saved = [
    bookmark("Weapons/Old", "@U1"),
    bookmark("Weapons", "@U2"),
    bookmark("Weapons Old", "@U3"),
    bookmark("", "@U4"),
    bookmark("Weapons / Old / Rusty", "@U5"),
  ];
  const folders = ["Weapons / Empty", "Other", "Weapons"];
  const shared = exportFolder(saved, folders, " Weapons ", details);
  assert.deepEqual(shared.folders, ["Empty", ""]);
  assert.deepEqual(
    shared.items.map(({ serial, folder }) => [serial, folder]),
    [
      ["@U1", "Old"],
      ["@U2", ""],
      ["@U5", "Old / Rusty"],
    ],
  );
  assert.equal(exportFolder(saved, folders, "Default", details).items[0]?.serial, "@U4");
  assert.throws(() => exportFolder(saved, folders, "Other", details), { message: NO_ITEMS });
  assert.throws(() => exportFolder(saved, folders, "", details), {
    message: "Choose a bookmark folder to submit.",
  });
});

test("an imported folder never mixes with one that is there", () => {
  const cases: [folders: string[], wanted: string, destination: string][] = [
    [[], "", "Loot"],
    [["Loot", "Loot (2)"], "", "Loot (3)"],
    [["Loot / Old"], "", "Loot (2)"],
    [["Loot/Old"], "Loot", "Loot (2)"],
    [["Looting"], "", "Loot"],
    [["My Loot"], " My \t Loot ", "My Loot (2)"],
    [[], "A/B\\C", "A-B-C"],
    [[], "Guns", "Guns (2)"],
    [[], "All", "All (2)"],
  ];
  for (const [folders, wanted, destination] of cases) {
    const existing = { bookmarks: [bookmark("Guns / New")], folders };
    assert.equal(importFolder(folder(), existing, String, wanted).destination, destination);
  }
});

test("an import keeps all items and adds its own, with the folders of both", () => {
  const given = folder({
    folders: ["Empty", ""],
    items: [item({ serial: "@U1", folder: "Old" }), item({ serial: "@U2" })],
  });
  let ids = 0;
  const list = importFolder(given, { bookmarks: [bookmark("")], folders: ["Mine"] }, () => `id${++ids}`, "");
  assert.deepEqual(list.folders, ["Mine", "Default", "Loot", "Loot / Empty", "Loot / Old"]);
  const [kept, first, second] = list.bookmarks;
  assert.deepEqual(kept, bookmark(""));
  const { created_at, updated_at, ...row } = first ?? bookmark("");
  assert.deepEqual(row, {
    id: "id1",
    name: "A gun",
    group: "Loot / Old",
    serial: "@U1",
    source: "Community folder",
  });
  assert.deepEqual([second?.group, second?.created_at], ["Loot", updated_at]);

  const nothing = { bookmarks: [], folders: [] };
  const long = folder({ folders: ["x".repeat(160)] });
  assert.equal(importFolder(long, nothing, String, "y".repeat(17)).folders.at(-1)?.length, 180);
  for (const [data, wanted, message] of [
    [long, "y".repeat(18), "A subfolder path is too long to import. Choose a shorter destination name."],
    [folder(), "  ", wrong("Destination folder")],
    [folder(), "x".repeat(81), wrong("Destination folder")],
  ] as const) {
    assert.throws(() => importFolder(data, nothing, String, wanted), { message });
  }
});
