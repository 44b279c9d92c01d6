import assert from "node:assert/strict";
import { mkdtempSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { SecureStrings } from "../../../desktop/system/secure_strings.ts";
import { createPairingCode } from "./pairing_code.ts";

const root = temporaryFolder();

const FIRST = "100000";

/** A host whose gateway makes the codes 100001, 100002 and so on after its first one. */
function startHost(profile = mkdtempSync(join(root, "profile-"))) {
  let code = FIRST;
  let made = Number(FIRST);
  const gateway = {
    pairingCode: () => code,
    setPairingCode: (next: string) => (code = next),
    rotatePairingCode: () => (code = String(++made)),
  };
  const keyring = { unlocked: true, asked: async () => {} };
  const secureStrings: SecureStrings = {
    async isAvailable() {
      await keyring.asked();
      return keyring.unlocked;
    },
    seal: async (text) => Buffer.from(`sealed ${text}`).reverse(),
    async unseal(sealed) {
      const [, text] = /^sealed (.*)$/.exec(Buffer.from(sealed).reverse().toString()) ?? [];
      if (text === undefined) throw new Error("Not sealed here");
      return text;
    },
  };
  const file = join(profile, "mobile_gateway_pairing.json");
  return { profile, file, gateway, keyring, ...createPairingCode(profile, secureStrings, gateway) };
}

test("a code holds from one start to the next, sealed and for the owner alone", async () => {
  const first = startHost(join(root, "new", "profile"));
  assert.equal(await first.loadMobilePairingCode(), "100001");
  first.gateway.rotatePairingCode();
  assert.equal(await first.saveMobilePairingCode(), "100002");

  const text = readFileSync(first.file, "utf8");
  const { pairingCode, updated_at } = JSON.parse(text);
  assert.equal(text, JSON.stringify({ pairingCode, updated_at }, null, 2));
  assert.equal(Buffer.from(pairingCode, "base64").reverse().toString(), "sealed 100002");
  assert.ok(Date.now() - Date.parse(updated_at) < 60_000);
  if (process.platform !== "win32") assert.equal(statSync(first.file).mode & 0o777, 0o600);

  const next = startHost(first.profile);
  assert.equal(await next.loadMobilePairingCode(), "100002");
  assert.equal(next.gateway.pairingCode(), "100002");
});

test("a code that can't be used gives way to a new one", async () => {
  const sealed = (text: string) => Buffer.from(`sealed ${text}`).reverse().toString("base64");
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
    assert.equal(await host.loadMobilePairingCode(), code, text);
    assert.equal(await startHost(host.profile).loadMobilePairingCode(), code, `${text}, the next start`);
  }
});

test("without a keyring the code in force stays, and nothing is written", async () => {
  const host = startHost();
  host.keyring.unlocked = false;
  assert.equal(await host.loadMobilePairingCode(), FIRST);
  assert.throws(() => statSync(host.file), /ENOENT/);

  writeFileSync(host.file, '{"pairingCode": "c2VhbGVk"}');
  assert.equal(await host.loadMobilePairingCode(), FIRST);
  assert.equal(readFileSync(host.file, "utf8"), '{"pairingCode": "c2VhbGVk"}');
});

test("a code that was replaced never comes back", async () => {
  const host = startHost();
  host.keyring.unlocked = false;
  writeFileSync(host.file, '{"pairingCode": "123456"}');
  assert.equal(await host.loadMobilePairingCode(), "123456");
  host.gateway.rotatePairingCode();
  await host.saveMobilePairingCode();
  assert.equal(await host.loadMobilePairingCode(), "100001");

  // The user asks for a new code while the system still asks the user for a password.
  host.keyring.unlocked = true;
  await host.saveMobilePairingCode();
  host.keyring.asked = async () => void host.gateway.rotatePairingCode();
  assert.equal(await host.loadMobilePairingCode(), "100002");
});

test("a failed write reaches the caller, without the code", async () => {
  const host = startHost();
  writeFileSync(join(host.profile, "file"), "");
  const { loadMobilePairingCode } = startHost(join(host.profile, "file"));
  await assert.rejects(loadMobilePairingCode(), (error: Error) => !error.message.includes("100001"));
});
