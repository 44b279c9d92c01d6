import assert from "node:assert/strict";
import { existsSync, mkdtempSync, readFileSync, statSync, writeFileSync } from "node:fs";
import fs from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { SecureStrings } from "../../../../desktop/system/secure_strings.ts";
import { createPairingCode } from "./pairing_code.ts";

const root = temporaryFolder();

/** A start of the host, whose new codes are 100001, 100002 and so on. */
function startHost(profile = mkdtempSync(join(root, "profile-"))) {
  let made = 100_000;
  const keyring = { unlocked: true, asked: async () => {} };
  const secureStrings: SecureStrings = {
    async isAvailable() {
      await keyring.asked();
      return keyring.unlocked;
    },
    async seal(text) {
      if (!keyring.unlocked) throw new Error("The keyring is locked.");
      return Buffer.from(`sealed ${text}`).reverse();
    },
    async unseal(sealed) {
      const [, text] = /^sealed (.*)$/.exec(Buffer.from(sealed).reverse().toString()) ?? [];
      if (text === undefined) throw new Error("Not sealed here");
      return text;
    },
  };
  const code = createPairingCode(profile, secureStrings, () => String(++made));
  const load = async () => {
    await code.load();
    return code.current();
  };
  return { ...code, profile, keyring, load, file: join(profile, "mobile_gateway_pairing.json") };
}

const sealed = (text: string) => Buffer.from(`sealed ${text}`).reverse().toString("base64");

test("a code holds from one start to the next, sealed and for the owner alone", async () => {
  const first = startHost(join(root, "new", "profile"));
  assert.equal(await first.load(), "100001");
  assert.deepEqual(
    [first.matches("100001"), first.matches("100002"), first.matches("")],
    [true, false, false],
  );
  await first.replace();
  assert.deepEqual([first.matches("100001"), first.matches("100002")], [false, true]);

  const text = readFileSync(first.file, "utf8");
  const { pairingCode, updated_at } = JSON.parse(text);
  assert.equal(text, JSON.stringify({ pairingCode, updated_at }, null, 2));
  assert.equal(Buffer.from(pairingCode, "base64").reverse().toString(), "sealed 100002");
  assert.ok(Date.now() - Date.parse(updated_at) < 60_000);
  if (process.platform !== "win32") assert.equal(statSync(first.file).mode & 0o777, 0o600);

  const next = startHost(first.profile);
  assert.deepEqual([await next.load(), next.notice()], ["100002", ""]);
});

test("a code that can't be used gives way to a new one, and the user hears of it", async () => {
  const cases: [file: string, code: string][] = [
    ['{"pairingCode": " 012345 "}', "012345"],
    ['{"pairingCode": 654321}', "654321"],
    ['{"pairingCode": "12345"}', "100001"],
    ['{"pairingCode": "12345a"}', "100001"],
    [`{"pairingCode": "${sealed("12345")}"}`, "100001"],
    ['{"pairingCode": "c29tZXRoaW5nIGVsc2U="}', "100001"],
    ['{"pairingCode": "123456"', "100001"],
    ["null", "100001"],
  ];
  for (const [text, code] of cases) {
    const host = startHost();
    writeFileSync(host.file, text);
    assert.equal(await host.load(), code, text);
    assert.equal(/damaged/.test(host.notice()), code === "100001", text);
    assert.equal(await startHost(host.profile).load(), code, `${text}, the next start`);
  }
});

test("a code that another program has open, or the disk does not give, is still there once it can be read", async ({
  mock,
}) => {
  const first = startHost();
  await first.replace();
  for (const code of ["EBUSY", "EIO"]) {
    const next = startHost(first.profile);
    mock.method(fs, "readFile", async () => {
      throw Object.assign(new Error("Refused"), { code });
    });
    syncBuiltinESMExports();
    await next.load();
    mock.restoreAll();
    syncBuiltinESMExports();
    assert.deepEqual([await next.load(), next.notice()], ["100002", ""]);
  }
});

test("without a keyring the code in force stays, and nothing is written", async () => {
  const host = startHost();
  host.keyring.unlocked = false;
  assert.equal(await host.load(), "100001");
  assert.match(host.notice(), /holds until Brassfern is closed/);
  assert.ok(!existsSync(host.file));

  writeFileSync(host.file, '{"pairingCode": "c2VhbGVk"}');
  assert.equal(await host.load(), "100001");
  assert.equal(readFileSync(host.file, "utf8"), '{"pairingCode": "c2VhbGVk"}');
});

test("a code that was replaced never comes back", async () => {
  const host = startHost();
  host.keyring.unlocked = false;
  writeFileSync(host.file, '{"pairingCode": "123456"}');
  assert.equal(await host.load(), "123456");
  await host.replace();
  assert.match(host.notice(), /holds until Brassfern is closed/);
  assert.equal(await host.load(), "100002");
  assert.equal(await startHost(host.profile).load(), "100001");

  // The user asks for a new code while the system still asks the user for a password, and the page for the stored one.
  const { keyring, replace, load, ...busy } = startHost();
  let replaced = Promise.resolve();
  keyring.asked = async () => {
    keyring.asked = async () => {};
    replaced = replace();
  };
  writeFileSync(busy.file, `{"pairingCode": "${sealed("123456")}"}`);
  assert.deepEqual(await Promise.all([load(), load()]), ["100002", "100002"]);
  await replaced;
  assert.equal(await startHost(busy.profile).load(), "100002");
});

test("a failed write reaches the caller, without the code", async ({ mock }) => {
  mock.method(fs, "writeFile", async () => {
    throw new Error("Refused");
  });
  syncBuiltinESMExports();
  await assert.rejects(startHost().load(), (error: Error) => !error.message.includes("100001"));
  mock.restoreAll();
  syncBuiltinESMExports();
});
