import assert from "node:assert/strict";
import { rmSync, writeFileSync } from "node:fs";
import { test } from "node:test";
import { cpuTime } from "../../../../test/cpu_time.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import {
  bookmarksFilePath,
  emptyBookmarks,
  normalizeBookmarksPayload,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";

const folder = temporaryFolder();

const now = new Date("2026-12-23T01:02:03.004Z");
const earlier = "2026-01-02T03:04:05Z";
const normalize = (payload: unknown) => normalizeBookmarksPayload(payload, now);
const rowOf = (raw: object) => normalize([{ serial: "@Ua", ...raw }]).data.bookmarks[0];

test("a row is brought into the form of the file", () => {
  const cases: [raw: object, expected: object][] = [
    [
      { title: "Gun", category: "Loot" },
      { name: "Gun", group: "Loot" },
    ],
    [
      { name: " ", group: " \n" },
      { name: "Untitled Serial", group: "Default" },
    ],
    [{ name: " The  \t gun " }, { name: "The gun" }],
    [{ name: "x".repeat(181) }, { name: "x".repeat(180) }],
    [{ serial: " @Ua\r\n@Ub " }, { serial: "@Ua\n@Ub" }],
    [{ serial: "x".repeat(20_000) }, { serial: "x".repeat(20_000) }],
    [{ notes: "x".repeat(5000) }, { notes: "x".repeat(4096) }],
    [
      { notes: 0, url: "", other: 1 },
      { notes: undefined, url: undefined, other: undefined },
    ],
    [
      { tags: ["Fire", "Rare"], notes: [{ toString: 1 }] },
      { tags: "Fire, Rare", notes: undefined },
    ],
    [{ decoded_identity: [1] }, { decoded_identity: undefined }],
    [{ decoded_identity: { a: [1] } }, { decoded_identity: { a: [1] } }],
    [
      { created_at: earlier, updated_at: "gibberish" },
      { created_at: earlier, updated_at: now.toISOString() },
    ],
  ];
  for (const [raw, expected] of cases) {
    const row = new Map(Object.entries(rowOf(raw) ?? {}));
    for (const [field, value] of Object.entries(expected)) {
      assert.deepEqual(row.get(field), value, `${field} of ${JSON.stringify(raw).slice(0, 80)}`);
    }
  }
});

test("what can't be kept is left out and named; folders are listed once", () => {
  const bookmarks = [null, { serial: "@Ua", group: "B" }, "text", [], { name: "No code" }];
  const { data, warnings } = normalize({ bookmarks, folders: ["A", "A ", 5, ""] });
  assert.deepEqual(data.folders, ["A", "Default", "B"]);
  assert.equal(data.bookmarks.length, 1);
  assert.deepEqual(warnings, [
    "Skipped invalid bookmark record at index 0.",
    "Skipped invalid bookmark record at index 2.",
    "Skipped bookmark without serial at index 3.",
    "Skipped bookmark without serial at index 4.",
  ]);
  for (const payload of [null, 5, "text", {}, { bookmarks: 1 }]) {
    assert.deepEqual(normalize(payload).data, emptyBookmarks());
  }
});

test("every row has an id of its own, and keeps it when the file is read again", () => {
  const long = "x".repeat(96);
  const ids = ["a", "a_2", "a", "a", "b c", long, long, "__proto__", "__proto__"];
  const { data } = normalize({ entries: ids.map((id) => ({ id, serial: "@Ua", name: "Gun" })) });
  const given = data.bookmarks.map(({ id }) => id);
  assert.deepEqual(given, [
    "a",
    "a_2",
    "a_3",
    "a_4",
    // From the SHA-1 of "@Ua|Gun|||", and the row's place.
    "bm_271b91e6bcf45c9b_4",
    long,
    `${"x".repeat(88)}_2`,
    "__proto__",
    "__proto___2",
  ]);
  assert.deepEqual(normalize(data).data, data);
});

test("many equal ids take no longer than others", async () => {
  const rows = Array.from({ length: 20_000 }, () => ({ id: "a", serial: "@Ua" }));
  const time = await cpuTime(() => {
    assert.equal(normalize(rows).data.bookmarks.at(-1)?.id, "a_20000");
  });
  assert.ok(time < 2000, `${time} ms`);
});

test("a file is read whoever wrote it, and one in which no list is found says so", async () => {
  const path = bookmarksFilePath(folder);
  const rows = [{ serial: "@Ua" }];
  const cases: [file: unknown, items: number | undefined][] = [
    [rows, 1],
    [{ entries: rows }, 1],
    [{ bookmarks: rows, other: 5 }, 1],
    [{ folders: ["Empty"] }, 0],
    [{ version: 1, bookmarks: null }, 0],
    [{ version: 2, items: rows }, undefined],
    [{ bookmarks: { a: rows[0] }, folders: [] }, undefined],
    ["@Ua", undefined],
  ];
  for (const [file, items] of cases) {
    writeFileSync(path, JSON.stringify(file));
    const { data, warnings } = await readBookmarks(path);
    assert.equal(data.bookmarks.length, items ?? 0);
    assert.equal(warnings.length, items === undefined ? 1 : 0, JSON.stringify(file));
  }
  rmSync(path);
});

test("the file keeps its folders when a writer knows only the items", async () => {
  const path = bookmarksFilePath(folder);
  await writeBookmarks(path, { bookmarks: [], folders: ["Empty"] });
  // As it comes from the page: "__proto__" is a key like any other there.
  const rows = JSON.parse(
    '[{"id":"a","serial":"@Ua","group":"__proto__","decoded_identity":{"__proto__":{"b":1}}}]',
  );
  const written = await writeBookmarks(path, rows);
  assert.deepEqual(written.data.folders, ["Empty", "__proto__"]);
  assert.deepEqual(await readBookmarks(path), written);
  assert.equal(JSON.stringify(written.data.bookmarks[0]?.decoded_identity), '{"__proto__":{"b":1}}');
  assert.deepEqual((await writeBookmarks(path, null)).data, {
    ...emptyBookmarks(),
    folders: ["Empty", "__proto__"],
  });
});
