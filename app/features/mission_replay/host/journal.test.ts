import assert from "node:assert/strict";
import { mkdirSync, readdirSync, readFileSync, rmdirSync, truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createJournal } from "./journal.ts";
import type { ReplayRun } from "./replay_run.ts";

const run: ReplayRun = {
  id: "0a".repeat(16),
  mission: "Beach",
  checkpoint: 0,
  phase: "travel",
  since: 1,
  error: null,
  pending: null,
  automatic: true,
  fogMode: "leave",
};

function journalWith(text?: string) {
  const folder = temporaryFolder();
  const file = join(folder, "active.json");
  if (text !== undefined) writeFileSync(file, text);
  return { folder, file, journal: createJournal(file, () => 5) };
}

test("a journal that can't be read for a moment is read later", async () => {
  const { file, journal } = journalWith();
  mkdirSync(file);
  await assert.rejects(journal.load());
  await assert.rejects(journal.load());
  rmdirSync(file);
  writeFileSync(file, JSON.stringify(run));
  await journal.load();
  assert.deepEqual(journal.run, run);
});

test("a file that is no journal is told of once, and kept when another run begins", async () => {
  const { file: large } = journalWith(JSON.stringify(run));
  truncateSync(large, 20 * 1024 * 1024 + 1);
  await assert.rejects(createJournal(large, () => 5).load(), { message: "Replay journal is too large" });

  for (const text of ["{", JSON.stringify({ ...run, id: run.id.toUpperCase() })]) {
    const { folder, file, journal } = journalWith(text);
    await assert.rejects(
      journal.load(),
      text === "{" ? SyntaxError : { message: "Invalid replay journal identity" },
    );
    await journal.load();
    assert.equal(journal.run, undefined);
    assert.equal(readFileSync(file, "utf8"), text);
    await journal.write(run);
    const [current = "", aside = ""] = readdirSync(folder);
    assert.deepEqual(JSON.parse(readFileSync(join(folder, current), "utf8")), run);
    assert.equal(readFileSync(join(folder, aside), "utf8"), text);
  }
});

test("a run whose save was being prepared has failed", async () => {
  const { file, journal } = journalWith(JSON.stringify({ ...run, phase: "locating" }));
  await journal.load();
  assert.match(journal.run?.error ?? "", /^The desktop restarted during save preparation\./);
  assert.deepEqual(JSON.parse(readFileSync(file, "utf8")), journal.run);
  assert.equal(journal.run?.phase, "failed");
});
