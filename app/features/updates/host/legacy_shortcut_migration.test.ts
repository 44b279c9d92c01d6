import assert from "node:assert/strict";
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { migrateLegacyShortcut } from "./legacy_shortcut_migration.ts";
import type { ShortcutFields, ShortcutShell } from "./windows_shortcuts.ts";

const MENU = "Microsoft/Windows/Start Menu/Programs/Brassfern — Powered by Garv.lnk";

function write(path: string, content: string): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
}

const shell: ShortcutShell = {
  read: async (path) => JSON.parse(readFileSync(path, "utf8")),
  async update(path, fields) {
    writeFileSync(path, JSON.stringify({ ...JSON.parse(readFileSync(path, "utf8")), ...fields }));
    return true;
  },
};

/** A user with an earlier release and this one. */
function user({ old = "2.9.0", own = "2.10.0", name = "plovrin-tools" } = {}) {
  const folder = temporaryFolder();
  const install = (place: string, version: string) => {
    write(join(place, "resources/package.json"), JSON.stringify({ name, version }));
    return write(join(place, "Plovrin.exe"), "");
  };
  const legacy = install(join(folder, "Programs/ZORV/app"), old);
  const executable = install(join(folder, "new place"), own);
  const first = { target: legacy, folder: dirname(legacy), icon: legacy, arguments: "--force-tour" };
  const shortcut = write(join(folder, MENU), JSON.stringify(first));
  const run = (more: Partial<Parameters<typeof migrateLegacyShortcut>[0]> = {}) =>
    migrateLegacyShortcut({
      app: { packaged: true, version: own, profile: join(folder, "profile") },
      shell,
      executable,
      platform: "win32",
      env: { APPDATA: folder, LOCALAPPDATA: folder },
      ...more,
    });
  return { folder, legacy, executable, shortcut, first, run };
}

test("the shortcut of an earlier release leads to this one, once, and its old bytes are kept", async () => {
  const { folder, executable, shortcut, first, run } = user();
  const { status, backup = "", receipt = "" } = await run();
  assert.equal(status, "migrated");
  const place = { target: executable, folder: dirname(executable), icon: executable };
  assert.deepEqual(JSON.parse(readFileSync(shortcut, "utf8")), { ...first, ...place });
  assert.deepEqual(JSON.parse(readFileSync(backup, "utf8")), first);
  assert.equal(JSON.parse(readFileSync(receipt, "utf8")).status, "migrated");

  const again = await run();
  assert.equal(again.reason, "Shortcut does not target canonical legacy installation");
  assert.equal(readdirSync(join(folder, "profile/update-shortcut-backups")).length, 1);
});

test("any other shortcut, program or version is left alone", async () => {
  const versions = "Application identity or strictly newer version not verified";
  for (const given of [{ own: "2.9.0" }, { own: "2.10.0-beta.1" }, { name: "another" }]) {
    const { folder, run } = user(given);
    assert.equal((await run()).reason, versions, JSON.stringify(given));
    assert.ok(!existsSync(join(folder, "profile")));
  }
  const { legacy, run } = user();
  assert.equal((await run({ platform: "linux" })).reason, "Packaged Windows startup only");
  const itself = await run({ executable: legacy });
  assert.equal(itself.reason, "Running copy is not a different ZORV executable");
});

test("what goes wrong while it is changed is told, and recorded", async () => {
  const { shortcut, first, run } = user();
  const { status, reason, receipt = "" } = await run({ shell: { ...shell, update: async () => false } });
  assert.deepEqual([status, reason], ["failed", "Windows rejected shortcut update"]);
  assert.equal(JSON.parse(readFileSync(receipt, "utf8")).status, "failed");

  let reads = 0;
  const changing: ShortcutShell = {
    ...shell,
    async read(path): Promise<ShortcutFields> {
      const fields = await shell.read(path);
      if (++reads === 1) writeFileSync(shortcut, JSON.stringify({ ...first, target: "C:\\elsewhere.exe" }));
      return fields;
    },
  };
  assert.equal((await run({ shell: changing })).reason, "Shortcut changed before migration");
});
