import assert from "node:assert/strict";
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { writeChosenFile } from "./write_chosen_file.ts";
import { settingsWritten } from "./write_queue.ts";

const folder = temporaryFolder();

test("a quit waits for the file, also while its contents are still being made", async () => {
  const path = join(folder, "export");
  void writeChosenFile(path, async () => {
    await delay(20);
    return { contents: "whole" };
  });
  await settingsWritten();
  assert.equal(readFileSync(path, "utf8"), "whole");
  rmSync(path);
});

test("a link stays one", { skip: notOnWindows.links }, async () => {
  const link = join(folder, "link");
  writeFileSync(join(folder, "real"), "old");
  symlinkSync("real", link);
  await writeChosenFile(link, () => ({ contents: "new" }));
  assert.ok(lstatSync(link).isSymbolicLink());
  assert.equal(readFileSync(join(folder, "real"), "utf8"), "new");
  assert.deepEqual(readdirSync(folder), ["link", "real"]);
});

test("a file is written even where its folder takes no new ones", {
  skip: notOnWindows.modes || (process.getuid?.() === 0 && "nothing is refused to root"),
}, async () => {
  const closed = join(folder, "closed");
  mkdirSync(closed);
  writeFileSync(join(closed, "file"), "old");
  chmodSync(closed, 0o500);
  try {
    await writeChosenFile(join(closed, "file"), () => ({ contents: "new" }));
    assert.equal(readFileSync(join(closed, "file"), "utf8"), "new");
    await assert.rejects(
      writeChosenFile(join(closed, "other"), () => ({ contents: "new" })),
      /The folder of other takes no new files/,
    );
  } finally {
    chmodSync(closed, 0o700);
  }
});
