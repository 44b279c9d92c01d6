import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { test } from "node:test";
import { createContext, runInContext } from "node:vm";
import { open, type SealedPacket, seal } from "./remote_crypto.ts";

const KEY = "0123456789abcdef".repeat(4);
const OTHER_KEY = "f".repeat(64);
const CONTEXT = "room:request";

test("what was sealed opens again, and never looks the same twice", async () => {
  for (const value of [null, "", { name: "Zoë 🜁", list: [1, 2.5, false] }, "x".repeat(100_000)]) {
    const [first, second] = [await seal(KEY, value, CONTEXT), await seal(KEY, value, CONTEXT)];
    assert.notEqual(first.iv, second.iv);
    assert.notEqual(first.data, second.data);
    for (const packet of [first, second]) assert.deepEqual(await open(KEY, packet, CONTEXT), value);
  }
});

test("the phone's page opens what this computer has sealed, and the other way round", async () => {
  const page = createContext({ crypto, TextEncoder, TextDecoder, atob, btoa });
  runInContext(readFileSync("dist/phone/remote_crypto.js", "utf8"), page);
  const phone = page.zorvRemoteCrypto as { seal: typeof seal; open: typeof open };
  assert.equal(await phone.open(KEY, await seal(KEY, "Zoë", CONTEXT), CONTEXT), "Zoë");
  assert.equal(await open(KEY, await phone.seal(KEY, "Zoë", CONTEXT), CONTEXT), "Zoë");
});

test("a packet changed in one bit does not open", async () => {
  const { iv, data } = await seal(KEY, { route: "/status" }, CONTEXT);
  const bytes = Buffer.from(data, "base64");
  for (let bit = 0; bit < 8 * bytes.length; bit++) {
    const changed = Buffer.from(bytes);
    changed[bit >> 3] = (changed[bit >> 3] as number) ^ (1 << (bit & 7));
    await assert.rejects(open(KEY, { iv, data: changed.toString("base64") }, CONTEXT), `bit ${bit}`);
  }
});

test("everything else is refused, and the cheapest reason comes first", async () => {
  const packet = await seal(KEY, "secret", CONTEXT);
  const longNonce = { ...packet, iv: Buffer.alloc(16).toString("base64") };
  const ofLength = (length: number) => ({ ...packet, data: "A".repeat(length) });
  const cases: [what: string, key: string, packet: unknown, context: string, reason: RegExp][] = [
    ["another key", OTHER_KEY, packet, CONTEXT, /./],
    ["the other direction", KEY, packet, "room:response", /./],
    ["a key in capitals", KEY.toUpperCase(), packet, CONTEXT, /^Error: Invalid pairing key$/],
    ["no packet", KEY, null, CONTEXT, /^Error: Invalid encrypted reply$/],
    ["a list", KEY, [packet], CONTEXT, /^Error: Invalid encrypted reply$/],
    ["too much", KEY, ofLength(3 * 2 ** 20 + 1), CONTEXT, /^Error: Invalid encrypted reply$/],
    ["as much as may be", KEY, ofLength(3 * 2 ** 20), CONTEXT, /^(?!.*Invalid encrypted)/],
    ["a long nonce, whatever the key", "", longNonce, CONTEXT, /^Error: Invalid nonce$/],
    ["no nonce", KEY, { data: packet.data }, CONTEXT, /^Error: Invalid nonce$/],
    ["nothing in it", KEY, { ...packet, data: "" }, CONTEXT, /./],
  ];
  for (const [what, key, given, context, reason] of cases) {
    await assert.rejects(open(key, given as SealedPacket, context), reason, what);
  }
  await assert.rejects(seal(KEY.slice(1), "", CONTEXT), /^Error: Invalid pairing key$/);
});
