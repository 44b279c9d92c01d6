import assert from "node:assert/strict";
import { test } from "node:test";
import { perform, startGameState } from "../../../../practice/state.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import type { ActionReply } from "../../../shared/bridge.ts";
import { sendConfig } from "./send_config.ts";

const START = "afk_lobby_start";

/** So that the whole payload has as many bytes; an ä has two. */
const ofBytes = (bytes: number) => ({ codes: "ä".repeat(4) + "x".repeat(bytes - '{"codes":""}'.length - 8) });

interface Sent {
  steps: string[];
  reply: ActionReply;
  failure: string;
}

/** Sends it to a game that answers as told, or else as the practice game does. */
async function send(
  payload: Payload,
  {
    answer = (_step: string): ActionReply | undefined => undefined,
    isSupported = true,
    cancelAt = Number.POSITIVE_INFINITY,
    action = START,
  } = {},
): Promise<Sent> {
  const game = startGameState(["Alice", "Bob"]);
  const sent: Sent = { steps: [], reply: {}, failure: "" };
  const cancel = new AbortController();
  try {
    const result = await sendConfig(action, payload, {
      async request(action, payload) {
        const step = [action, payload.mode, payload.index].filter((part) => part !== undefined).join(" ");
        sent.steps.push(step);
        const data = answer(step) ?? perform(game, action, payload, 0);
        return { ok: true, status: 200, data };
      },
      isSupported,
      arrived: (parts) => parts === cancelAt && cancel.abort(),
      cancelled: cancel.signal,
    });
    sent.reply = result.data;
  } catch (error) {
    sent.failure = (error as Error).message;
  }
  return sent;
}

const BEGIN = "afk_config_upload begin";
const CANCEL = "afk_config_upload cancel";
const parts = (count: number) => Array.from({ length: count }, (_, at) => `afk_config_upload append ${at}`);

test("long lists go in parts, and arrive as they were sent", async () => {
  const [short, long] = [ofBytes(512 * 1024 - 1), ofBytes(512 * 1024)];
  assert.deepEqual((await send(short, { isSupported: false })).steps, [START]);
  assert.deepEqual((await send(long, { action: "afk_lobby_stop" })).steps, ["afk_lobby_stop"]);
  // The practice game compares number, size and digest.
  const codes = Array.from({ length: 5000 }, (_, at) => `@U${"Ugy3L+2}TYg".repeat(12)}${at}`).join("\n");
  const lists = { guaranteed_codes: "", codes, kick_exempt_names: "Zoë" };
  const { steps, reply } = await send(lists);
  assert.deepEqual(steps, [BEGIN, ...parts(4), "afk_lobby_start_uploaded"]);
  const { config } = reply.afk_lobby as { config: Payload };
  assert.deepEqual({ ...lists, ...config }, { ...config });
  assert.equal((await send(long)).steps.length, 5);
});

test("what the game does not confirm is taken back and told", async () => {
  const long = ofBytes(600_000);
  const refuse = (at: string, reply: ActionReply) => ({
    answer: (step: string) => (step === at ? reply : undefined),
  });
  const [first = "", second = ""] = parts(2);
  const cases: [options: Parameters<typeof send>[1], steps: string[], failure: string][] = [
    [{ isSupported: false }, [], "Update the SDK mod"],
    [refuse(BEGIN, { ok: true, queued: true }), [BEGIN], "was not confirmed"],
    [refuse(BEGIN, { ok: false, message: "Not now." }), [BEGIN], "Not now."],
    [refuse(first, { ok: false }), [BEGIN, first, CANCEL], "was not confirmed"],
    [refuse(second, { ok: true, count: 1 }), [BEGIN, first, second, CANCEL], "did not match"],
    [{ cancelAt: 1 }, [BEGIN, first, second, CANCEL], "AFK start cancelled."],
  ];
  for (const [options, steps, failure] of cases) {
    const sent = await send(long, options);
    assert.deepEqual(sent.steps, steps);
    assert.ok(sent.failure.includes(failure), sent.failure);
  }
  // From then on the game has it.
  const refused = await send(long, refuse("afk_lobby_start_uploaded", { ok: false, message: "Full." }));
  assert.deepEqual([refused.reply.message, refused.steps.includes(CANCEL)], ["Full.", false]);
});
