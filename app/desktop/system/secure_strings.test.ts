import assert from "node:assert/strict";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { type Keyring, systemKeyring } from "./keyring.ts";
import { createSecureStrings } from "./secure_strings.ts";

const keyringOf = (entries: Map<string, string>): Keyring => ({
  read: async (name) => entries.get(name),
  write: async (name, secret) => void entries.set(name, secret),
});

test("what one process sealed, another one reads", async () => {
  const entries = new Map<string, string>();
  for (const text of ["", "123456", "Zoë 🜁\n".repeat(10_000)]) {
    const strings = createSecureStrings(keyringOf(entries));
    const sealed = await strings.seal(text);
    assert.equal(await createSecureStrings(keyringOf(entries)).unseal(new Uint8Array(sealed)), text);
    assert.ok(!text || !sealed.includes(text));
    assert.notDeepEqual(await strings.seal(text), sealed);
  }
  assert.equal(entries.size, 2, "one key, and its name");
});

test("processes that make the key at the same time lose no text", async () => {
  const entries = new Map<string, string>();
  const processes = ["first", "second", "third"];
  const sealed = await Promise.all(
    processes.map((text) => createSecureStrings(keyringOf(entries)).seal(text)),
  );
  assert.equal(entries.size, 4, "each has made one");
  const { unseal } = createSecureStrings(keyringOf(entries));
  assert.deepEqual(await Promise.all(sealed.map(unseal)), processes);
});

test("a text that was cut or changed anywhere is refused", async () => {
  const { seal, unseal } = createSecureStrings(keyringOf(new Map()));
  const sealed = await seal("123456");
  for (const at of sealed.keys()) {
    await assert.rejects(unseal(sealed.subarray(0, at)), `cut at ${at}`);
    await assert.rejects(unseal(sealed.map((byte, index) => (index === at ? byte ^ 1 : byte))), `at ${at}`);
  }
});

test("when the keyring has lost its key, old texts are refused and new ones sealed", async () => {
  const entries = new Map<string, string>();
  const { seal, unseal } = createSecureStrings(keyringOf(entries));
  const old = await seal("old");
  entries.clear();
  await assert.rejects(unseal(old), /keyring has no key/);
  assert.equal(await unseal(await seal("new")), "new");
  await assert.rejects(unseal(old), /keyring has no key/);
});

test("a keyring that the user does not unlock is not available", async () => {
  const locked = async () => {
    throw new Error("The prompt was dismissed");
  };
  for (const keyring of [
    { ...keyringOf(new Map()), read: locked },
    { ...keyringOf(new Map()), write: locked },
  ]) {
    const strings = createSecureStrings(keyring);
    assert.equal(await strings.isAvailable(), false);
    await assert.rejects(strings.seal("123456"), /dismissed/);
  }
});

test("a Linux session without a keyring has nothing to stand in for it", {
  skip: notOnWindows.noKeyring,
}, async () => {
  process.env.DBUS_SESSION_BUS_ADDRESS = "unix:path=/nowhere";
  assert.equal(await createSecureStrings(systemKeyring("zorv-test")).isAvailable(), false);
});
