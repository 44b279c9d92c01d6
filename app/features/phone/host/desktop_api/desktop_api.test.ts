/*
 * Runs the desktop API end to end through scripted phones and checks what they are told about
 * calls, large replies, uploads and news. Each test builds its own host with startHost, which puts
 * a recorded operation and a hand-set clock under the API, so the tests share no state. Requests
 * pass through handle, and the calls list shows which operations really ran. Expiry follows the
 * hand-set clock, while the short wait of a start request uses real time.
 */
import assert from "node:assert/strict";
import { createHash, randomBytes } from "node:crypto";
import { test } from "node:test";
import { gzipSync } from "node:zlib";
import { type Asked, createScriptedPhone } from "../../../../../practice/services/scripted_phone.ts";
import { PackedReply } from "../../../../shared/packed_reply.ts";
import type { DesktopJobState, News } from "../../shared/desktop_api.ts";
import { createMobileDesktopApi } from "./desktop_api.ts";
import type { CallOperation } from "./jobs.ts";

const MIB = 1024 * 1024;
const MINUTE = 60_000;

/**
 * Sixteen digits is the shortest id that isPhoneId accepts: 1 becomes 0000000000000001.
 */
const idOf = (number: number): string => String(number).padStart(16, "0");
const digestOf = (text: string): string => createHash("sha256").update(text).digest("hex");

/** A computer whose operations are `run`, and the phones that use it. */
function startHost(run: (method: string, args: unknown[]) => unknown = () => null) {
  // Kept in an object so that a test can move the time after the host was made; the host reads
  // clock.time anew at each look.
  const clock = { time: 0 };
  const calls: { client: string; method: string; args: unknown[] }[] = [];
  const call: CallOperation = (client, method, args) => {
    // Noted before the operation runs, so calls that fail or never settle count too.
    calls.push({ client, method, args });
    return run(method, args);
  };
  const { handle, publish } = createMobileDesktopApi(call, () => clock.time);
  const newPhone = () => {
    const phone = createScriptedPhone(handle);
    const jobs = async (asked: Asked) => {
      const reply = (await phone.ask(asked)) as News & { jobs: DesktopJobState[] };
      return reply.jobs;
    };
    const start = (...ids: number[]) =>
      jobs({ op: "start", calls: ids.map((id) => ({ id: idOf(id), method: "give" })) });
    const poll = (...ids: number[]) => jobs({ op: "poll", ids: ids.map(idOf) });
    return { ...phone, start, poll };
  };
  return { clock, calls, handle, publish, newPhone };
}

/**
 * The message goes before the state, so a failed job shows its reason and the others "running" or
 * "done".
 */
const statesOf = (jobs: DesktopJobState[]) => jobs.map(({ state, message }) => message ?? state);

const RECEIVED = "This operation already completed and its result was received.";
const EXPIRED = "Desktop operation receipt expired. Check the result before retrying.";

test("a call that is sent again runs once, whatever has become of it", async () => {
  // Replaced at once, as a promise runs its executor while it is being made. The empty function
  // only satisfies the compiler until then.
  let letGo = () => {};
  const slow = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const { calls, clock, newPhone } = startHost(() => slow.then(() => ({ given: 1 })));
  const phone = newPhone();
  // The operation is still held when the 120 ms of the start request are over, so the answer is
  // "running".
  assert.deepEqual(statesOf(await phone.start(1)), ["running"]);
  assert.deepEqual(statesOf(await phone.start(1)), ["running"]);
  letGo();
  const done = { id: idOf(1), state: "done", value: { given: 1 } };
  // The receipt is found, so nothing runs again; the request waits for the first run and tells its
  // value. Polling afterwards gives the same, since telling a result does not use it up.
  assert.deepEqual(await phone.start(1), [done]);
  assert.deepEqual(await phone.poll(1), [done]);
  // The acknowledgement drops the value but keeps the receipt, which is why the id still cannot
  // start a second run.
  await phone.ask({ op: "poll", ids: [], ack: [idOf(1)] });
  assert.deepEqual(statesOf(await phone.start(1)), [RECEIVED]);
  // An id that never started is told the same as one whose receipt is gone: the host cannot tell
  // them apart.
  assert.deepEqual(statesOf(await phone.poll(2)), [EXPIRED]);
  assert.equal(calls.length, 1);

  // The same id is another call when it is another phone's.
  assert.deepEqual(statesOf(await newPhone().start(1)), ["done"]);
  assert.equal(calls.length, 2);

  // Receipts last ten minutes after their last touch. This one was touched at 0, and 660,000 ms is
  // more than 600,000, so the sweep at the start of the next request removes it.
  clock.time = 11 * MINUTE;
  assert.deepEqual(statesOf(await phone.poll(1)), [EXPIRED]);
});

test("a phone that is away is not told the pairing code, also where it has asked at home", async () => {
  const { handle } = startHost(() => ({ ok: true, pairingCode: "123456" }));
  const client = idOf(1);
  const told = async (request: object, way?: { isHome: boolean }) => {
    // Without a second argument handle takes the phone to be away.
    const { data } = await handle({ client, ...request }, way);
    assert.ok(data.ok && "jobs" in data.reply);
    return data.reply.jobs.map(({ value }) => value);
  };
  const start = (id: number) => ({
    op: "start",
    calls: [{ id: idOf(id), method: "mobileGatewayGetInfo" }],
  });
  const poll = { op: "poll", ids: [idOf(1), idOf(2)] };
  const whole = { ok: true, pairingCode: "123456" };
  const rest = { ok: true, pairingCode: "" };
  assert.deepEqual(await told(start(1), { isHome: true }), [whole]);
  assert.deepEqual(await told(start(2)), [rest]);
  // The code is blanked when a job is told, not when it is stored. So job 1, started at home,
  // loses it here, and job 2, started away, shows it in the next poll from home.
  assert.deepEqual(await told(poll), [rest, rest]);
  assert.deepEqual(await told(poll, { isHome: true }), [whole, whole]);
});

test("a job that fails says why, and nobody else's", async () => {
  const { newPhone } = startHost((method) => {
    // Thrown directly rather than as a rejected promise; the job has to turn both into an error
    // state.
    if (method === "fail") throw new Error("No such item.");
  });
  const phone = newPhone();
  await assert.rejects(phone.call("fail"), /^Error: No such item\.$/);
  // Nine arguments are one more than a call may have, so the operation itself is not reached.
  await assert.rejects(phone.call("give", ...Array(9).fill(0)), /Invalid desktop arguments/);
  // The operation gives undefined, which has no JSON; the job stores null in its place.
  assert.equal(await phone.call("give"), null);
});

test("too many jobs at once are refused; those before them go on", async () => {
  let letGo = () => {};
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const { calls, newPhone } = startHost(() => held);
  const phone = newPhone();
  await phone.start(...Array(12).keys());
  // Twelve is the most for one batch, so twenty running jobs take two: ids 0 to 11, then 12 to 19.
  await phone.start(...Array.from({ length: 8 }, (_, at) => 12 + at));
  const batch = Array.from({ length: 12 }, (_, at) => 20 + at);
  // Of ids 20 to 31 the first four fill the 24 places and the fifth is refused. The four are not
  // undone, hence 24 calls.
  await assert.rejects(phone.start(...batch), /Desktop tools are busy/);
  assert.equal(calls.length, 24);
  letGo();
  // Id 23 was started last, so waiting for it leaves the earlier jobs time to end and frees their
  // places.
  await phone.start(23);
  assert.deepEqual(statesOf(await phone.start(...batch)), Array(12).fill("done"));
  // Ids 20 to 23 had run already; the batch adds just 24 to 31, and 24 + 8 = 32.
  assert.equal(calls.length, 32);
});

test("when no receipts are left, those go first whose results have arrived", async () => {
  const { newPhone } = startHost();
  const phone = newPhone();
  const numbers = [...Array(512).keys()];
  // Batches of eight stay below the limits for one request and for running jobs, so that 512
  // receipts are what runs out.
  for (let at = 0; at < 512; at += 8) await phone.start(...numbers.slice(at, at + 8));
  await assert.rejects(phone.start(600), /busy/);
  // Id 7 is the one receipt marked as received. The next start needs one place and takes that one,
  // though 0 to 6 are older; id 8 keeps its result.
  await phone.ask({ op: "poll", ids: [], ack: [idOf(7)] });
  assert.deepEqual(statesOf(await phone.start(600)), ["done"]);
  assert.deepEqual(statesOf(await phone.poll(7, 8)), [EXPIRED, "done"]);
});

test("what is large arrives whole, both ways", async () => {
  const { clock, newPhone } = startHost((_method, [value]) => value);
  const phone = newPhone();
  // Random bytes barely compress, but base64 spends eight bits on six. Gzip therefore brings the
  // 2.8 million characters back to a little over 2 MiB, which makes three parts.
  const noise = randomBytes(2 * MIB).toString("base64");
  assert.equal(await phone.call("echo", noise), noise);

  const ticketOf = async (id: number, value: string) => {
    const reply = await phone.ask({
      op: "start",
      calls: [{ id: idOf(id), method: "echo", args: [value] }],
    });
    return "transfer" in reply ? reply.transfer : undefined;
  };
  // Measures everything in the reply except the text itself. A value of MIB minus this length
  // gives a reply of exactly one part, which is sent directly; one character more needs a ticket.
  const envelope = JSON.stringify({
    cursor: 0,
    events: [],
    jobs: [{ id: idOf(1), state: "done", value: "" }],
  });
  assert.equal(await ticketOf(1, "a".repeat(MIB - envelope.length)), undefined);
  const even = await ticketOf(2, "a".repeat(MIB - envelope.length + 1));
  assert.deepEqual([even?.encoding, even?.parts, even?.decodedBytes], ["gzip", 1, MIB + 1]);
  const raw = await ticketOf(4, noise);
  assert.deepEqual([raw?.encoding, raw?.parts], ["gzip", 3]);

  const id = raw?.id ?? "";
  // Each fetched part renews the transfer: at 18 minutes it is nine minutes since the last fetch,
  // so it is still there.
  clock.time = 9 * MINUTE;
  await phone.ask({ op: "part", id, index: 0 });
  clock.time = 18 * MINUTE;
  await phone.ask({ op: "part", id, index: 2 });
  // Past the last part, before the first, and not a whole number.
  for (const index of [3, -1, 0.5]) {
    await assert.rejects(phone.ask({ op: "part", id, index }), /Desktop transfer expired or invalid/);
  }
  // A transfer is found under its phone's id as well, so the ticket is of no use to another phone.
  await assert.rejects(newPhone().ask({ op: "part", id, index: 0 }), /expired or invalid/);
});

test("a reply that was packed beforehand reaches the phone unpacked", async () => {
  const catalog = { ok: true, entries: ["@Uabc"] };
  const packed = gzipSync(JSON.stringify(catalog)).toString("base64");
  const { newPhone } = startHost(() => new PackedReply(packed));
  assert.deepEqual(await newPhone().call("loadBl4Catalog"), catalog);
});

test("eight large replies wait at the most, and a phone whose page is loaded anew gives up its own", async () => {
  const { newPhone } = startHost(() => "a".repeat(MIB));
  // Ticket 0 goes to the other phone and 1 to 7 to the first, which fills the eight places they
  // share.
  const [phone, other] = [newPhone(), newPhone()];
  const tickets = [];
  for (let id = 0; id < 8; id++) {
    const reply = await (id ? phone : other).ask({
      op: "start",
      calls: [{ id: idOf(id), method: "give" }],
    });
    tickets.push("transfer" in reply ? reply.transfer.id : "");
  }
  // Telling job 1 again would need a ninth place.
  await assert.rejects(phone.poll(1), /Finish downloading the previous desktop results first/);
  // Frees the seven transfers of this phone and marks its finished jobs as received, but leaves
  // the other phone's transfer alone.
  await phone.ask({ op: "begin" });
  await assert.rejects(phone.ask({ op: "part", id: tickets[1] ?? "", index: 0 }), /expired/);
  await other.ask({ op: "part", id: tickets[0] ?? "", index: 0 });
  // The value was dropped, so the answer is small again, and the known id does not run anew.
  assert.deepEqual(statesOf(await phone.start(1)), [RECEIVED]);
});

test("an upload is taken whole or not at all", async () => {
  const { calls, newPhone } = startHost();
  const phone = newPhone();
  const text = JSON.stringify({ id: idOf(1), method: "give", args: ["Zoë"] });
  const halves = [text.slice(0, 20), text.slice(20)].map((part) => Buffer.from(part).toString("base64"));
  const part = { op: "upload", id: idOf(9), parts: 2, sha256: digestOf(text) } as const;
  const [first = "", second = ""] = halves;
  // Parts may come in any order, and one that comes twice counts once.
  assert.deepEqual(await phone.ask({ ...part, index: 1, base64: second }), { received: 1 });
  assert.deepEqual(await phone.ask({ ...part, index: 1, base64: second }), { received: 1 });
  const start = { op: "uploadedStart", id: idOf(9) } as const;
  // Refused before anything is removed, so the part that has arrived stays for the rest to join.
  await assert.rejects(phone.ask(start), /File transfer incomplete/);
  // The digest belongs to the upload from its first part on; a part naming another is refused and
  // not stored.
  await assert.rejects(
    phone.ask({ ...part, sha256: digestOf(""), index: 0, base64: first }),
    /File transfer changed/,
  );
  await phone.ask({ ...part, index: 0, base64: first });
  await phone.ask(start);
  // The uploaded call carried id 1, so this start finds its receipt and sends no second call
  // without arguments.
  assert.deepEqual(statesOf(await phone.start(1)), ["done"]);
  assert.deepEqual(calls.at(-1)?.args, ["Zoë"]);

  // Upload id 9 is free again, because starting the call took the upload away.
  const wrong = { ...part, parts: 1, sha256: digestOf("something else"), index: 0, base64: first };
  await phone.ask(wrong);
  // The upload is removed before its digest is compared, so a second try finds nothing and is told
  // it is incomplete.
  await assert.rejects(phone.ask(start), /File transfer checksum mismatch/);
  await assert.rejects(phone.ask(start), /File transfer incomplete/);
  // One part above 128, an index equal to the number of parts, one character above the longest
  // part of 1,398,108, and an id too short and in capitals.
  for (const change of [{ parts: 129 }, { index: 1 }, { base64: "a".repeat(1_398_109) }, { id: "ABC" }]) {
    await assert.rejects(phone.ask({ ...wrong, ...change }), /Invalid file transfer/);
  }
  // Even complete uploads hold their place until they are taken, so four of them block a fifth.
  for (let id = 1; id <= 4; id++) await phone.ask({ ...wrong, id: idOf(id) });
  await assert.rejects(phone.ask({ ...wrong, id: idOf(5) }), /File transfer busy/);
});

test("what is no request of a phone's is refused in words", async () => {
  const { handle } = startHost();
  const client = idOf(1);
  // Ids are lower-case hexadecimal, so capitals fail. An inherited name such as toString is no
  // operation. Thirteen calls and 25 ids are each one above the limit.
  const cases: [unknown, string][] = [
    [null, "Invalid phone session"],
    [{ client: "0123456789ABCDEF", op: "begin" }, "Invalid phone session"],
    [{ client, op: "toString" }, "Unknown desktop request"],
    [{ client, op: "start", calls: [] }, "Invalid desktop batch"],
    [{ client, op: "start", calls: Array(13).fill({}) }, "Invalid desktop batch"],
    [{ client, op: "start", calls: [null] }, "Invalid desktop call"],
    [{ client, op: "poll", ids: Array(25).fill(client) }, "Invalid operation receipts"],
    [{ client, op: "poll", ids: ["x"] }, "Invalid operation receipts"],
  ];
  for (const [request, message] of cases) {
    assert.deepEqual(await handle(request), { ok: false, status: 400, data: { ok: false, message } });
  }
});

test("a phone hears what it has missed, the last eighty", async () => {
  const { publish, newPhone } = startHost();
  const phone = newPhone();
  // The ring holds 80 rows, so the first of 81 falls out and the oldest left has sequence 2.
  for (let count = 1; count <= 81; count++) publish("onUpdateState", { count });
  // A notification without a channel is dropped and takes no sequence number: the cursor stays 81.
  publish("onSecret", {});
  const hear = async (cursor: number) => (await phone.ask({ op: "begin", cursor })) as News;
  const all = await hear(0);
  assert.deepEqual([all.cursor, all.events.length], [81, 80]);
  assert.deepEqual(all.events[0], { sequence: 2, channel: "app:updateState", payload: { count: 2 } });
  assert.deepEqual((await hear(80)).events.length, 1);
  // A cursor ahead of the host's gets no events.
  assert.deepEqual((await hear(500)).events, []);
  for (const name of ["onDataCatalogProgress", "onDataCatalogRefreshed"]) publish(name, {});
  const channels = (await hear(81)).events.map(({ channel }) => channel);
  assert.deepEqual(channels, ["app:dataCatalogProgress", "app:dataCatalogRefreshed"]);
});

test("the long texts of the game's status travel once", async () => {
  const players = Array.from({ length: 2000 }, (_, index) => ({ index, name: `Player ${index}` }));
  const data = { ok: true, players, notes: "n".repeat(33_000), level: { caps: [60, 70] } };
  const { newPhone } = startHost(() => ({ ok: true, status: 200, data }));
  const phone = newPhone();
  const read = (request: object) =>
    phone.call<{ data: unknown; mobileStatus: unknown }>("bridgeRequest", request);
  // The list is hashed as its JSON, the notes as the bare text.
  const [list, notes] = [JSON.stringify(players), data.notes];
  const [listDigest, notesDigest] = [digestOf(list), digestOf(notes)];

  const path = "/status";
  // Without mobileStatusHashes the status comes unchanged.
  assert.deepEqual((await read({ path })).data, data);
  const first = await read({ path, mobileStatusHashes: [] });
  assert.deepEqual(first.data, {
    ...data,
    players: { __zorv_status_json__: listDigest },
    notes: { __zorv_status_text__: notesDigest },
  });
  assert.deepEqual(first.mobileStatus, { version: 1, texts: { [listDigest]: list, [notesDigest]: notes } });
  // The phone names both digests as known, so the references stay in the data and no text is sent.
  // The malformed "x" changes nothing.
  const next = await read({ path, mobileStatusHashes: [listDigest, notesDigest, "x"] });
  assert.deepEqual(next, { ...first, mobileStatus: { version: 1, texts: {} } });
  assert.deepEqual((await read({ path: "/quick_menu", mobileStatusHashes: [] })).data, data);
});
