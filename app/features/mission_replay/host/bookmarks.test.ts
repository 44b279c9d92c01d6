import assert from "node:assert/strict";
import { copyFileSync, readdirSync, readFileSync, truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { saveOfText } from "../../../../practice/character_save.ts";
import { writePracticeSaves } from "../../../../practice/saves.ts";
import { practiceSaveAccess } from "../../../../test/replay_world.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { encryptSave } from "../../save_files/host/index.ts";
import type { ReplayCapture } from "../shared/game_commands.ts";
import type { ReplaySection } from "../shared/replay_spec.ts";
import { createBookmarks, isSameMoment } from "./bookmarks.ts";

const files = await writePracticeSaves(temporaryFolder());
const saves = practiceSaveAccess(files.root);
const { state, missions } = saveOfText((await saves.decode(files.alice)).yaml);
const { checkpoint = 0, objectives = [] } = missions.records[missions.tracked] ?? {};

const standing = (
  section: Partial<ReplaySection> = {},
  more: Partial<ReplayCapture> = {},
): ReplayCapture => ({
  session: "one",
  pid: 1,
  guid: state.char_guid.toLowerCase(),
  spec: {
    kind: "selection",
    mission: missions.tracked,
    title: "Seed Money",
    section: {
      world: "EmberCoast_P",
      checkpoint,
      placement: "exact",
      initial_objectives: objectives,
      location: { x: 0, y: 0, z: 0 },
      ...section,
    },
  },
  ...more,
});

/** The game answers with these captures in turn, and at last with the same again and again. */
function bookmarksWith(...captures: (() => ReplayCapture)[]) {
  const folder = join(temporaryFolder(), "bookmarks");
  const next = () => (captures.length > 1 ? captures.shift() : captures[0])?.() ?? standing();
  return { folder, ...createBookmarks({ folder, saves, capture: async () => next() }) };
}

test("a moment is the same while the character stands in the same mission, at most 10 units away", () => {
  const at = (x: number) => ({ location: { x, y: 0, z: 0 } });
  const nowhere = standing();
  delete nowhere.spec.section.location;
  const cases: [isSame: boolean, before: ReplayCapture, after: ReplayCapture][] = [
    [true, standing(), standing(at(10))],
    [false, standing(), standing(at(10.01))],
    [false, nowhere, nowhere],
    [true, standing({ placement: "native" }), standing({ placement: "native", ...at(500) })],
    [false, standing(), standing({ placement: "native" })],
    [false, standing(), standing({ checkpoint: checkpoint + 1 })],
    [false, standing(), standing({ initial_objectives: [] })],
    [false, standing(), standing({}, { session: "two" })],
    [false, standing(), standing({}, { guid: "other" })],
  ];
  for (const [index, [isSame, before, after]] of cases.entries()) {
    assert.equal(isSameMoment(before, after), isSame, `case ${index}`);
  }
});

test("a bookmark keeps the mission state, and comes back as it was saved", async () => {
  const { saveBookmark, readBookmark, bookmarks } = bookmarksWith();
  const first = await saveBookmark(` ${"a".repeat(80)} `);
  assert.match(first.message ?? "", /^Bookmark saved with your exact position/);
  const [row] = first.bookmarks;
  assert.deepEqual(
    [row?.name, row?.mission, row?.world, row?.exactLocation],
    ["a".repeat(80), "Seed Money", "EmberCoast_P", true],
  );
  const bookmark = await readBookmark(row?.id);
  assert.deepEqual(saveOfText(bookmark.snapshot), { missions });
  assert.equal(bookmark.spec.kind, "bookmark");

  await new Promise((later) => setTimeout(later, 2));
  await saveBookmark("b");
  assert.deepEqual(
    (await bookmarks()).bookmarks.map(({ name }) => name[0]),
    ["b", "a"],
  );
  for (const name of ["  ", "a".repeat(81), undefined]) {
    await assert.rejects(saveBookmark(name), { message: "Name this bookmark (up to 80 characters)" });
  }
});

test("nothing is kept of a moment that passes while it is captured", async () => {
  const autosaves = () => {
    writeFileSync(files.alice, encryptSave("state: {}", files.account));
    return standing();
  };
  const cases: [message: RegExp, captures: (() => ReplayCapture)[]][] = [
    [/character or mission changed during capture/, [standing, () => standing({ checkpoint: 9 })]],
    [/Let the game autosave/, [() => standing({ checkpoint: checkpoint + 1 })]],
    [/Autosave changed during capture/, [standing, autosaves]],
  ];
  const before = readFileSync(files.alice);
  for (const [message, captures] of cases) {
    const { saveBookmark, bookmarks } = bookmarksWith(...captures);
    await assert.rejects(saveBookmark("Boss"), { message });
    assert.deepEqual(await bookmarks(), { ok: true, bookmarks: [] });
  }
  writeFileSync(files.alice, before);
});

test("a damaged bookmark is named, can't be replayed, and the others are listed", async () => {
  const { folder, saveBookmark, readBookmark, bookmarks } = bookmarksWith();
  await saveBookmark("Good");
  const [good = ""] = readdirSync(folder);
  const text = readFileSync(join(folder, good), "utf8");
  const id = (digit: string) => digit.repeat(32);
  const write = (digit: string, text: string) => writeFileSync(join(folder, `${id(digit)}.json`), text);
  write(
    "1",
    text.replaceAll(good.slice(0, -5), id("1")).replace("Good", "Altered").replace("Active", "Done"),
  );
  write("2", "{");
  write("3", text);
  truncateSync(join(folder, `${id("3")}.json`), 8 * 1024 * 1024 + 1);
  copyFileSync(join(folder, good), join(folder, "copy.json"));

  const list = await bookmarks();
  assert.deepEqual(
    list.bookmarks.map(({ name }) => name),
    ["Good"],
  );
  assert.match(list.message ?? "", new RegExp(`: Altered, ${id("2")}.json, ${id("3")}.json\\.$`));
  await assert.rejects(readBookmark(id("1")), { message: "Bookmark contents differ; no replay started" });
  await assert.rejects(readBookmark(id("3")), { message: "Bookmark is too large" });
  await assert.rejects(readBookmark("../active"), { message: "Choose a saved bookmark" });
});
