import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, beforeEach, test } from "node:test";
import { type PracticeRelay, startRelay } from "../../../../../practice/services/relay.ts";
import { remotePhone } from "../../../../../practice/services/remote_phone.ts";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { until } from "../../../../../test/until.ts";
import { createSecureStrings } from "../../../../desktop/system/secure_strings.ts";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createRemoteAfk } from "./remote_afk.ts";
import { type PairingStore, pairingStore } from "./remote_pairing.ts";

const relay: PracticeRelay = await startRelay();
const running = new Set<ReturnType<typeof createRemoteAfk>>();

async function endAll(): Promise<void> {
  for (const remote of running) remote.shutdown();
  running.clear();
}
beforeEach(endAll);
after(async () => {
  await endAll();
  await relay.stop();
});

/** A user's computer, whose application can be started again and again. */
function computer() {
  const profile = temporaryFolder();
  const entries = new Map<string, string>();
  const keyring = { isLocked: false };
  const open = async () => {
    if (keyring.isLocked) throw new Error("The prompt was dismissed");
  };
  const secureStrings = createSecureStrings({
    read: async (name) => open().then(() => entries.get(name)),
    write: async (name, secret) => open().then(() => void entries.set(name, secret)),
  });
  const commands: BridgeRequest[] = [];
  const services: PhoneServices = {
    desktopRequest: async () => ({ ok: false, status: 400, data: { ok: false, message: "" } }),
    async requestBridge(request = {}) {
      if (request.payload) commands.push(request);
      return { ok: true, status: 200, data: { ok: true, players: [{ index: 0, name: "Alice" }] } };
    },
    getSerialBookmarks: async () => [],
  };
  const store = pairingStore(profile, secureStrings);
  /** What the page could have read, at each change. */
  const errors: string[] = [];
  return {
    commands,
    keyring,
    store,
    errors,
    file: join(profile, "remote-afk.enc"),
    start(changed: Partial<PairingStore> = {}, times: object = {}) {
      const remote = createRemoteAfk({
        relay: relay.address,
        profile,
        services,
        retryMs: 20,
        ...times,
        store: { ...store, ...changed },
        onChange: ({ lastError }) => void errors.push(lastError),
      });
      running.add(remote);
      return remote;
    },
  };
}

const connected = (remote: ReturnType<typeof createRemoteAfk>) =>
  until("the relay has the computer", () => remote.info().connected);

test("a paired phone commands from afar until it is thrown out, and the relay learns nothing", async () => {
  const { start, store, commands, file } = computer();
  const first = start();
  assert.deepEqual(await first.restore(), { enabled: false, connected: false, lastError: "" });
  assert.throws(first.pairing, { message: "Enable remote AFK first" });
  await first.start();
  await connected(first);
  const payload = first.pairing();
  const phone = remotePhone(payload);
  assert.equal(first.info().hasPhone, undefined);
  const { data } = await phone.ask("/status");
  assert.equal(first.info().hasPhone, true);
  await until("that is written", async () => (await store.load())?.hasPhone);
  assert.deepEqual(data.players, [{ index: 0, name: "Alice" }]);
  await phone.ask("/action", { action: "give_serial_selected", payload: { serial: "@Usecret" } });
  assert.equal(commands.length, 1);

  const told = relay.seen.join("\n");
  for (const secret of ["Alice", "give_serial", "secret", "/status", payload.key, payload.token]) {
    assert.ok(!told.includes(secret), `the relay has seen ${secret}`);
  }
  assert.ok(!readFileSync(file).includes(payload.key), "it is sealed on the disk as well");

  first.shutdown();
  const second = start();
  await second.restore();
  await connected(second);
  assert.deepEqual(second.pairing(), payload);
  assert.equal(second.info().hasPhone, true);
  assert.equal((await phone.ask("/quick_menu")).ok, true);

  assert.deepEqual(await second.stop(), { enabled: false, connected: false, lastError: "" });
  await assert.rejects(phone.ask("/status"), /401/);
  const third = start();
  assert.equal((await third.restore()).enabled, false);
  await third.start();
  await connected(third);
  assert.notEqual(third.pairing().room, payload.room);
  await assert.rejects(phone.ask("/status"), /401/);
});

test("a relay that sends anything but the phone's new packets gets nothing done", async () => {
  const { start, commands, errors } = computer();
  const remote = start();
  await remote.start();
  await connected(remote);
  const phone = remotePhone(remote.pairing());
  const action = { route: "/action", payload: { action: "max_all" } };

  const packet = await phone.sealed(action);
  assert.equal((await phone.send(packet)).ok, true);
  const { data } = await phone.send(packet);
  assert.deepEqual(data, { ok: false, message: "Request already processed; refresh status" });
  const late = await phone.send(await phone.sealed({ ...action, time: Date.now() - 46_000 }));
  assert.equal(late.data.message, "Expired request");

  const changed = Buffer.from((await phone.sealed(action)).data, "base64");
  changed[0] = (changed[0] as number) ^ 1;
  const forged = { id: 1, packet: { ...(await phone.sealed(action)), data: changed.toString("base64") } };
  const nonsense = [
    "",
    "null",
    "7",
    '{"type":"ping"}',
    "[".repeat(100_000),
    Buffer.of(0xff),
    JSON.stringify(forged),
  ];
  for (const text of nonsense) {
    errors.length = 0;
    relay.say(text);
    await until(`the page hears of ${text.slice(0, 9)}`, () => errors.length > 0);
    assert.deepEqual(errors, ["Rejected an invalid remote request"]);
    assert.equal((await phone.ask("/status")).ok, true);
  }
  assert.equal(commands.length, 1);

  relay.say(Buffer.alloc(3 * 2 ** 20 + 1));
  await until("too much ends the link", () => !remote.info().connected);
  await connected(remote);
  assert.equal((await phone.ask("/status")).ok, true);
});

test("whatever becomes of the relay, the link comes back by itself", async () => {
  const remote = computer().start({}, { heartbeatMs: 10, silentMs: 60, renewMs: 200 });
  relay.refuse(503);
  await remote.start();
  await until("the page hears why", () => remote.info().lastError);
  assert.equal(remote.info().lastError, "Remote service unavailable (503); retrying automatically");
  relay.refuse(undefined);
  await connected(remote);
  assert.equal(remote.info().lastError, "");

  const registered = () => relay.seen.filter((line) => line.includes("/register")).length;
  const losses: [what: string, lose: () => void][] = [
    ["cut", relay.cutLinks],
    ["silent", () => relay.goDeaf(true)],
    ["old", () => relay.goDeaf(false)],
    ["asleep", remote.reconnect],
  ];
  for (const [what, lose] of losses) {
    const before = registered();
    lose();
    await until(
      `a link that was ${what} is made anew`,
      () => registered() > before && remote.info().connected,
    );
  }
  remote.reconnect();
  assert.ok(
    !remote.info().connected,
    "after a sleep, the link is not trusted until it shows that it is dead",
  );
});

test("the last wish holds, whatever is still being done", async () => {
  const { start, store, file } = computer();
  const remote = start();
  const [started, stopped] = await Promise.all([remote.start(), remote.stop()]);
  assert.deepEqual([started.enabled, stopped.enabled], [false, false]);
  assert.equal(await store.load(), undefined);

  let stopping: Promise<unknown> = Promise.resolve();
  const slow = start({
    async save(pairing) {
      stopping = slow.stop();
      await store.save(pairing);
    },
  });
  assert.equal((await slow.start()).enabled, false);
  await stopping;
  assert.throws(() => readFileSync(file), "the pairing that came too late has gone as well");

  const [off, on] = await Promise.all([remote.stop(), remote.start()]);
  assert.deepEqual([off.enabled, on.enabled], [false, true]);
});

test("a pairing that can't be opened stays until the user disables it, and the page hears of it", async () => {
  const { start, keyring, file } = computer();
  const before = start();
  await before.start();
  const paired = before.pairing();
  before.shutdown();

  const remote = start();
  keyring.isLocked = true;
  for (const attempt of [remote.restore, remote.stop])
    await assert.rejects(attempt, /credential encryption unavailable/);
  assert.match(remote.info().lastError, /credential encryption unavailable/);
  assert.equal(remote.info().isLeftBehind, true);
  keyring.isLocked = false;
  await remote.start();
  assert.deepEqual(remote.pairing(), paired);
  assert.deepEqual(remote.info(), { enabled: true, connected: false, lastError: "" });
  remote.shutdown();

  for (const content of ["", "{}", readFileSync(file).subarray(1)]) {
    writeFileSync(file, content);
    const next = start();
    for (const attempt of [next.restore, next.start])
      await assert.rejects(attempt, /^Error: Saved pairing is invalid\./);
    assert.match(next.info().lastError, /^Saved pairing is invalid\./);
    assert.deepEqual(readFileSync(file), Buffer.from(content), "its key may come back");
    await next.stop();
    assert.equal((await next.start()).enabled, true);
    next.shutdown();
  }
});

test("a pairing that can't be removed is never said to be gone", async () => {
  const { start, store } = computer();
  let isHeld = true;
  const remote = start({
    async remove() {
      if (isHeld) throw new Error("remote-afk.enc is in use");
      await store.remove();
    },
  });
  await remote.start();
  await connected(remote);
  const phone = remotePhone(remote.pairing());
  await assert.rejects(remote.stop, /in use/);
  const { enabled, lastError, isLeftBehind } = remote.info();
  assert.deepEqual([enabled, isLeftBehind], [false, true]);
  assert.match(lastError, /next start brings it back.*in use/);
  await assert.rejects(phone.ask("/status"), /503/);

  isHeld = false;
  assert.deepEqual(await remote.stop(), { enabled: false, connected: false, lastError: "" });
  await assert.rejects(phone.ask("/status"), /401/);
});

test("access ends here even when the relay can't be told", async () => {
  const { start, store } = computer();
  const remote = start();
  await remote.start();
  await connected(remote);
  relay.refuse(500);
  const { enabled, lastError } = await remote.stop();
  relay.refuse(undefined);
  assert.equal(enabled, false);
  assert.match(lastError, /^Access disabled on this PC\./);
  assert.equal(await store.load(), undefined);
});
