import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";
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

test("a save that fails says so, and only that", async () => {
  const noFolder = join(profile, "file");
  writeFileSync(noFolder, "kept");
  const reply = await store.operations(noFolder).save(page, {});
  assert.deepEqual(Object.keys(reply), ["ok", "message"]);
  assert.match(reply.ok ? "" : reply.message, /ENOTDIR|EEXIST/);
  assert.equal(readFileSync(noFolder, "utf8"), "kept");
});
