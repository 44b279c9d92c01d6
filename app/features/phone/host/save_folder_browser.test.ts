import assert from "node:assert/strict";
import { mkdirSync, realpathSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { savesForPhone } from "../../tarv_editor/host/index.ts";
import { createMobileDesktopFiles } from "./save_folder_browser.ts";

const home = realpathSync(temporaryFolder());
const saves = join(home, "My Games/Bl4/Saved/SaveGames");
const files = createMobileDesktopFiles(savesForPhone(home, async () => home));
const browse = (request: unknown) => files(request, "mobile:1");

const OUTSIDE = /Choose a file inside a listed PC save folder/;

test("a phone finds the saves of this computer and reads them, and no other file", async () => {
  assert.deepEqual(await browse({ operation: "roots" }), { ok: true, roots: [] });
  await assert.rejects(browse({ operation: "list", path: home }), OUTSIDE);

  mkdirSync(join(saves, "z"), { recursive: true });
  for (const name of ["b.SAV", "a.txt", "notes.doc"]) writeFileSync(join(saves, name), name);
  assert.deepEqual(await browse({ operation: "roots" }), {
    ok: true,
    roots: [{ name: saves, path: saves }],
  });
  const listed = await browse({ operation: "list", path: join(saves, "z", "..") });
  assert.deepEqual(listed, {
    ok: true,
    path: saves,
    entries: [
      { name: "z", path: join(saves, "z"), directory: true },
      { name: "a.txt", path: join(saves, "a.txt"), directory: false },
      { name: "b.SAV", path: join(saves, "b.SAV"), directory: false },
    ],
  });
  const read = await browse({ operation: "read", path: join(saves, "b.SAV") });
  assert.equal("base64" in read && atob(read.base64), "b.SAV");
  assert.equal((await browse({ operation: "read", path: join(saves, "notes.doc") })).ok, false);

  writeFileSync(join(home, "secret.txt"), "secret");
  for (const path of [join(saves, "../../../../secret.txt"), `${saves}/../..`, home]) {
    for (const operation of ["read", "list"])
      await assert.rejects(browse({ operation, path }), OUTSIDE, path);
  }
  await assert.rejects(browse({ operation: "delete", path: saves }), /Unknown file browser request/);
  await assert.rejects(browse(undefined));
});

test("a link leads a phone nowhere else", { skip: notOnWindows.links }, async () => {
  mkdirSync(saves, { recursive: true });
  writeFileSync(join(home, "secret.txt"), "secret");
  symlinkSync(join(home, "secret.txt"), join(saves, "link.txt"));
  await assert.rejects(browse({ operation: "read", path: join(saves, "link.txt") }), OUTSIDE);
});
