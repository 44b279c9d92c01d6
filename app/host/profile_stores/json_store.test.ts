import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { changeStore, readStore, type StoreFormat } from "./json_store.ts";

const folder = temporaryFolder();

interface Names {
  version: 1;
  names: string[];
}

const format: StoreFormat<Names> = {
  empty: () => ({ version: 1, names: [] }),
  recognizes: (value) => Array.isArray(recordOf(value).names),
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

async function writeStore(path: string, payload: unknown, now?: Date) {
  const [written] = await changeStore(path, format, [() => payload], now);
  assert.ok(written?.status === "fulfilled");
  return written.value;
}

test("a file reads as it was written, and says what could not be read", async () => {
  const path = join(folder, "new", "names.json");
  assert.deepEqual(await readStore(path, format), { ok: true, data: empty, warnings: [] });
  const written = await writeStore(path, { names: ["Zoë", 5], other: true });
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
  await assert.rejects(writeStore(folder, empty), /EISDIR/);
});

test("a file that holds more than we understand says so, and is kept before it is replaced", async () => {
  const path = join(folder, "broken.json");
  const now = new Date("2026-12-23T01:02:03.004Z");
  const aside = "broken.malformed-2026-12-23T01-02-03-004Z.json";
  const cases: [file: Buffer, warning: RegExp][] = [
    [Buffer.from('{"names": ["Ann"'), /^Was malformed: .*JSON/],
    [Buffer.from('{"names": ["Zoë"]}', "latin1"), /^$/],
    [Buffer.from('\uFEFF{"names": ["Zoë"]}', "utf16le"), /^Was malformed: .*UTF-8/],
    [Buffer.from('{"version": 2, "people": ["Ann"]}'), /^Was malformed: .*this version/],
    [Buffer.from('{"names": ["Ann", 5]}'), /^Skipped one\.$/],
    [Buffer.from('{"version": 2, "names": ["Ann"], "ages": [30]}'), /^$/],
  ];
  for (const [file, warning] of cases) {
    writeFileSync(path, file);
    assert.match((await readStore(path, format)).warnings.join(), warning);
    const { warnings } = await writeStore(path, { names: ["Bob"] }, now);
    assert.deepEqual(warnings, [`The old file could not be read in full. It was kept as ${aside}.`]);
    assert.deepEqual(readFileSync(join(folder, aside)), file);
    rmSync(join(folder, aside));
    assert.deepEqual((await writeStore(path, { names: [] }, now)).warnings, []);
    assert.ok(!existsSync(join(folder, aside)), "a file that was read is not kept twice");
  }
});

test("one letter in another encoding hides none of the other entries", async () => {
  const path = join(folder, "latin1.json");
  writeFileSync(path, '{"names": ["Zoë", "Ann"]}', "latin1");
  assert.deepEqual((await readStore(path, format)).data.names, ["Zo\uFFFD", "Ann"]);
});

test("whoever is killed while saving leaves a whole file", async () => {
  const path = join(folder, "killed.json");
  const script = `import { changeStore } from "./app/host/profile_stores/json_store.ts";
    const format = { recognizes: () => true, empty: () => {}, normalize: (data) => ({ data, warnings: [] }) };
    for (let turn = 1; ; turn++) {
      const names = Array(200_000).fill("turn " + turn);
      await changeStore(${JSON.stringify(path)}, format, [() => ({ names })]);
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
