import assert from "node:assert/strict";
import { test } from "node:test";
import type { ActionReply } from "../../shared/bridge.ts";
import type { Payload } from "../game/bridge_action.ts";
import { sendWithPassword } from "./action_password.ts";

/** A game that refuses whatever it is sent, and a user who always answers the same. */
async function refuse(action: string, refusal: ActionReply, answer: string | null) {
  const sent: Payload[] = [];
  const asked: unknown[] = [];
  const result = await sendWithPassword(
    action,
    async (unlocking) => {
      sent.push(unlocking);
      return { ok: true, status: 200, data: { ok: false, message: `refusal ${sent.length}`, ...refusal } };
    },
    async ({ title, field }) => {
      asked.push(title);
      return answer === null ? undefined : field?.adds(answer);
    },
  );
  return { sent, asked, message: result?.data.message };
}

const locked = { password_required: true };
const bulk = { ...locked, password_kind: "bulk_loot", backpack_target: "1|Zoë" };

test("the password is asked for once, and the command sent once more with it", async () => {
  assert.deepEqual(await refuse("give_serial_all", bulk, "secret"), {
    sent: [{}, { bulk_loot_password: "secret" }],
    asked: ["Unlock more than 70 items"],
    message: "refusal 2",
  });
  const backpack = { ...locked, backpack_target: "1|Zoë" };
  assert.deepEqual(await refuse("chaos_empty_backpack", backpack, ""), {
    sent: [{}, { backpack_password: "", backpack_expected_target: "1|Zoë" }],
    asked: ["Unlock guest backpack action"],
    message: "refusal 2",
  });
});

test("nothing is sent again for a user who cancels", async () => {
  assert.deepEqual(await refuse("give_serial_all", bulk, null), {
    sent: [{}],
    asked: ["Unlock more than 70 items"],
    message: undefined,
  });
});

test("other refusals are no reason to ask", async () => {
  const refusals: [string, ActionReply][] = [
    ["give_serial_all", { ...locked, password_kind: "backpack" }],
    ["chaos_empty_backpack", {}],
    ["give_serial_all", { password_kind: "bulk_loot" }],
  ];
  for (const [action, refusal] of refusals) {
    assert.deepEqual(await refuse(action, refusal, "secret"), {
      sent: [{}],
      asked: [],
      message: "refusal 1",
    });
  }
});
