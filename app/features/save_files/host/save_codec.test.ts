import assert from "node:assert/strict";
import { test } from "node:test";
import { decryptSave, encryptSave } from "./save_codec.ts";

const STEAM = "76561190000000001";
const EPIC = "0123456789abcdef0123456789ABCDEF";
const TEXT = "state:\n  char_name: Zoë\n";

const open = (save: Uint8Array, account = STEAM) => new TextDecoder().decode(decryptSave(save, account));

test("a save opens for its account alone", () => {
  assert.equal(open(encryptSave(TEXT, STEAM)), TEXT);
  assert.equal(open(encryptSave(TEXT, EPIC), EPIC.toUpperCase()), TEXT);
  assert.notDeepEqual(encryptSave(TEXT, STEAM), encryptSave(TEXT, STEAM));
  assert.throws(() => open(encryptSave(TEXT, EPIC)), {
    message: "Could not decode this save. Check its account ID.",
  });
});

test("a damaged save is told from a wrong account, wherever the damage is", () => {
  const save = Buffer.from(encryptSave(TEXT, STEAM));
  const unknown = /^This save format is not supported\.$/;
  const damaged = /The file is damaged/;
  for (let at = 0; at < save.length; at++) {
    const changed = Buffer.from(save);
    changed[at] = ~(changed[at] ?? 0);
    assert.throws(() => open(changed), { message: at < 9 ? unknown : damaged }, `byte ${at}`);
    assert.throws(() => open(save.subarray(0, at)), { message: at < 9 ? unknown : damaged }, `${at} bytes`);
  }
});

test("a small save can't become an endless one", () => {
  const most = 48 * 1024 * 1024;
  assert.equal(decryptSave(encryptSave("a".repeat(most), STEAM), STEAM).length, most);
  assert.throws(() => open(encryptSave("a".repeat(most + 1), STEAM)), {
    message: "Decoded save exceeds 48 MB.",
  });
});
