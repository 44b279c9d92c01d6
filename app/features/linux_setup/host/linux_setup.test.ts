import assert from "node:assert/strict";
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { locations } from "./install_locations.ts";
import { shouldRunSetup } from "./linux_setup.ts";

test("a start is for the set-up until the very file has been installed", {
  skip: notOnWindows.onlyLinux,
}, async () => {
  const home = temporaryFolder();
  const { image, receipt } = locations(home);
  const download = join(home, "ZORV.AppImage");
  mkdirSync(dirname(image), { recursive: true });
  for (const file of [image, download]) writeFileSync(file, "");
  const note = (value: unknown) => writeFileSync(receipt, JSON.stringify(value));
  const whole = { schema: 1, appPath: image, game: { state: "skipped" } };
  const starts = (APPIMAGE: string | undefined, ...args: string[]) =>
    shouldRunSetup(args, { platform: "linux", env: { APPIMAGE }, home });

  assert.equal(await starts(download), true);
  assert.equal(await starts(undefined), false);
  assert.equal(await starts(undefined, "--setup"), true);
  assert.equal(await starts(download, "--smoke", "--setup"), false);
  note(whole);
  assert.deepEqual([await starts(image), await starts(download)], [false, true]);
  for (const damaged of [null, { ...whole, schema: 2 }, { ...whole, appPath: "ZORV.AppImage" }]) {
    note(damaged);
    assert.equal(await starts(image), true);
  }
  note(whole);
  rmSync(image);
  assert.equal(await starts(download), true);
});
