import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { createSecureStrings } from "../../desktop/system/secure_strings.ts";
import { chooseKeyring } from "./keyring_choice.ts";

const env = { ZORV_KEYRING_FILE: join(temporaryFolder(), "keyring.json") };

test("a file can stand in for the keyring", async () => {
  const sealed = await createSecureStrings(chooseKeyring(false, env)).seal("123456");
  assert.equal(await createSecureStrings(chooseKeyring(false, env)).unseal(sealed), "123456");
});

test("but not in a package", { skip: notOnWindows.noKeyring }, async () => {
  process.env.DBUS_SESSION_BUS_ADDRESS = "unix:path=/nowhere";
  assert.equal(await createSecureStrings(chooseKeyring(true, env)).isAvailable(), false);
});
