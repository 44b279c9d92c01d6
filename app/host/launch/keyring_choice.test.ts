import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { createSecureStrings } from "../../desktop/system/secure_strings.ts";
import { chooseKeyring } from "./keyring_choice.ts";

const env = { ZORV_KEYRING_FILE: join(temporaryFolder(), "keyring.json") };

test("a file can stand in for the keyring", async () => {
  const codes = ["123456", "234567", "345678"];
  const { seal } = createSecureStrings(chooseKeyring(false, env));
  const sealed = await Promise.all(codes.map(seal));
  const { unseal } = createSecureStrings(chooseKeyring(false, env));
  assert.deepEqual(await Promise.all(sealed.map(unseal)), codes);
});

test("but not in a package", { skip: notOnWindows.noKeyring }, async () => {
  process.env.DBUS_SESSION_BUS_ADDRESS = "unix:path=/nowhere";
  assert.equal(await createSecureStrings(chooseKeyring(true, env)).isAvailable(), false);
});
