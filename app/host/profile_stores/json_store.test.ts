import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { readStore, type StoreFormat, writeStore } from "./json_store.ts";

const folder = temporaryFolder();

interface Names {
  version: 1;
  names: string[];
}

const format: StoreFormat<Names> = {
  empty: () => ({ version: 1, names: [] }),
  normalize: (payload) => {
    const names = (payload as Partial<Names>).names ?? [];
    const kept = names.filter((name) => typeof name === "string");
    return {
      data: { version: 1, names: kept },
      warnings: kept.length < names.length ? ["Skipped one."] : [],
    };
  },
  emptyWarning: "Was empty.",
  malformedWarning: "Was malformed: ",
};
const empty = format.empty();

test("a file reads as it was written, and says what could not be read", async () => {
  const path = join(folder, "new", "names.json");
  assert.deepEqual(await readStore(path, format), { ok: true, data: empty, warnings: [] });
  const written = await writeStore(path, format, { names: ["Zoë", 5], other: true });
  assert.deepEqual(written, { ok: true, data: { version: 1, names: ["Zoë"] }, warnings: ["Skipped one."] });
  assert.equal(readFileSync(path, "utf8"), '{\n  "version": 1,\n  "names": [\n    "Zoë"\n  ]\n}\n');
  assert.deepEqual(await readStore(path, format), { ...written, warnings: [] });

  writeFileSync(path, '\uFEFF{"names": ["Zoë"]}\r\n');
  assert.deepEqual(await readStore(path, format), { ...written, warnings: [] });
  writeFileSync(path, " \n");
  assert.deepEqual(await readStore(path, format), { ok: true, data: empty, warnings: ["Was empty."] });
  const unreadable = await readStore(folder, format);
  assert.deepEqual([unreadable.ok, unreadable.data], [false, empty]);
  assert.match(unreadable.message ?? "", /EISDIR/);
  await assert.rejects(writeStore(folder, format, empty), /EISDIR/);
});

test("a malformed file is kept before anything is written over it", async () => {
  const path = join(folder, "broken.json");
  writeFileSync(path, '{"names": ["Ann"');
  const { warnings } = await readStore(path, format);
  assert.match(warnings.join(), /^Was malformed: .*JSON/);

  const now = new Date("2026-12-23T01:02:03.004Z");
  const kept = "broken.malformed-2026-12-23T01-02-03-004Z.json";
  const first = await writeStore(path, format, { names: ["Bob"] }, now);
  assert.deepEqual(first.warnings, [`The old file could not be read. It was kept as ${kept}.`]);
  assert.equal(readFileSync(join(folder, kept), "utf8"), '{"names": ["Ann"');
  assert.deepEqual((await writeStore(path, format, { names: [] }, now)).warnings, []);
});

test("whoever is killed while saving leaves a whole file", async () => {
  const path = join(folder, "killed.json");
  const script = `import { writeStore } from ${JSON.stringify(import.meta.resolve("./json_store.ts"))};
    const format = { normalize: (data) => ({ data, warnings: [] }) };
    for (let turn = 1; ; turn++) {
      await writeStore(${JSON.stringify(path)}, format, { names: Array(200_000).fill("turn " + turn) });
      if (turn === 1) console.log("writing");
    }`;
  for (const life of [0, 3, 7, 13, 29]) {
    const writer = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", script], {
      stdio: ["ignore", "pipe", "inherit"],
    });
    await once(writer.stdout, "data");
    await delay(life);
    writer.kill("SIGKILL");
    await once(writer, "exit");
    const { names } = JSON.parse(readFileSync(path, "utf8")) as Names;
    assert.equal(new Set(names).size, 1);
    assert.equal(names.length, 200_000);
  }
});
