import assert from "node:assert/strict";
import { mkdirSync, readFileSync, renameSync, rmdirSync, writeFileSync } from "node:fs";
import files from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { profileStore } from "./profile_store.ts";

const profile = temporaryFolder();
const page = { sender: { id: 1 } };

const store = profileStore<Record<string, unknown>>("any.json", {
  empty: () => ({}),
  recognizes: isRecord,
  normalize: (payload) => ({ data: recordOf(payload), warnings: [] }),
  emptyWarning: "",
  malformedWarning: "",
});

test("saves asked for at once are stored one after the other, with the time of the write", async () => {
  const { load, save } = store.operations(profile);
  await load(page);
  const before = new Date().toISOString();
  const asked = Array.from({ length: 20 }, (_, turn) => ({ turn, updated_at: "2001-01-01" }));
  const replies = await Promise.all(asked.map((payload) => save(page, payload)));
  assert.deepEqual(
    replies.map((reply) => reply.ok && reply.data.turn),
    asked.map(({ turn }) => turn),
  );
  const { data } = await load(page);
  assert.equal(data.turn, 19);
  assert.ok(String(data.updated_at) >= before);

  assert.equal((await save(page, null)).ok, true);
  assert.deepEqual(Object.keys((await load(page)).data), ["updated_at"]);
});

test("changes asked for at once each start from the one before, and a save follows them", async () => {
  const path = join(profile, "counted.json");
  const count = () => store.change(path, (stored) => ({ count: Number(stored.count ?? 0) + 1 }));
  await Promise.all(Array.from({ length: 20 }, count));
  assert.equal((await store.read(path)).data.count, 20);
  const [, saved] = await Promise.all([count(), store.write(path, { count: 0 })]);
  assert.equal(saved.data.count, 0);
});

test("changes that wait for a slow disk are in the file after two writes, but for one that is refused", async (t) => {
  const path = join(profile, "waiting.json");
  const writes = t.mock.method(files, "rename").mock;
  syncBuiltinESMExports();
  const refusal = new Error("no");
  const add = (name: number) =>
    store.change(path, (stored) => {
      if (name === 5) throw refusal;
      return { ...stored, [name]: Object.keys(stored).length };
    });
  const outcomes = await Promise.allSettled(Array.from({ length: 20 }, (_, name) => add(name)));
  t.mock.restoreAll();
  syncBuiltinESMExports();
  assert.equal(writes.callCount(), 2);
  const { data } = await store.read(path);
  assert.equal(Object.keys(data).length, 20, "19 names, and the time of the write");
  for (const [name, outcome] of outcomes.entries()) {
    if (name === 5) assert.deepEqual(outcome, { status: "rejected", reason: refusal });
    else assert.equal(outcome.status === "fulfilled" && outcome.value.data[name], data[name]);
  }
});

test("whoever has not read a file since the start can't save it, unless there is none yet", async () => {
  const other = join(profile, "other");
  const path = store.filePath(other);
  const { load, save } = store.operations(other);
  const phone: HostCallContext = { mobile: true, sender: { id: "mobile:1" } };
  const first: HostCallContext = { mobile: true, sender: { id: "mobile:2" } };
  assert.equal((await save(first, { speed: 1 })).ok, true);
  assert.equal((await save(first, { speed: 2 })).ok, true);

  const refused = async () => {
    const reply = await save(phone, { speed: 3 });
    assert.match(reply.ok ? "" : reply.message, /^Nothing was saved: .* Reload it/);
  };
  await refused();
  // Something keeps it from being read.
  renameSync(path, `${path}.aside`);
  mkdirSync(path);
  assert.equal((await load(phone)).ok, false);
  rmdirSync(path);
  renameSync(`${path}.aside`, path);
  await refused();
  assert.equal((await load(phone)).data.speed, 2);
  assert.equal((await save(phone, { speed: 3 })).ok, true);
});

test("a save that fails says so, and only that", async () => {
  const noFolder = join(profile, "file");
  writeFileSync(noFolder, "kept");
  const reply = await store.operations(noFolder).save(page, {});
  assert.deepEqual(Object.keys(reply), ["ok", "message"]);
  assert.match(reply.ok ? "" : reply.message, /ENOTDIR|EEXIST/);
  assert.equal(readFileSync(noFolder, "utf8"), "kept");
});
