import assert from "node:assert/strict";
import { test } from "node:test";
import { withoutPasswords } from "./without_passwords.ts";

test("a reply keeps everything but the passwords in it, however deep", () => {
  const reply = {
    ok: false,
    status: 200,
    data: {
      password_kind: "bulk_loot",
      bulk_loot_password: "secret",
      history: [{ payload: { backpack_password: "secret", amount: 0, target: null } }, "give_serial_all"],
    },
  };
  assert.deepEqual(withoutPasswords(reply), {
    ok: false,
    status: 200,
    data: {
      password_kind: "bulk_loot",
      history: [{ payload: { amount: 0, target: null } }, "give_serial_all"],
    },
  });
  assert.equal(reply.data.bulk_loot_password, "secret", "the reply itself stays as it is");
});
