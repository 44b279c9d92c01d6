import assert from "node:assert/strict";
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { clearUnfinishedWrites } from "./unfinished_writes.ts";

const profile = temporaryFolder();
const saves = temporaryFolder();

/** Another application, in the middle of a write beside the saves. */
async function startWriting(name: string): Promise<ChildProcess> {
  const script = `import { noteWritesOf } from "./app/host/files/unfinished_writes.ts";
    import { writeFileWhole } from "./app/host/files/write_whole.ts";
    noteWritesOf(${JSON.stringify(profile)});
    const lastLook = () => new Promise(() => console.log("writing"));
    setInterval(() => {}, 1000);
    await writeFileWhole(${JSON.stringify(join(saves, name))}, "new", { lastLook });`;
  const writer = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", script], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  after(() => writer.kill("SIGKILL"));
  await once(writer.stdout ?? writer, "data");
  return writer;
}

test("what a killed write has left is removed, and nothing else", async () => {
  const [killed, running] = await Promise.all([startWriting("killed.sav"), startWriting("running.sav")]);
  writeFileSync(join(saves, "others.sav.4711.tmp"), "");
  killed.kill("SIGKILL");
  await once(killed, "exit");
  assert.equal(readdirSync(saves).length, 3);
  await clearUnfinishedWrites(profile);
  const left = readdirSync(saves).sort();
  assert.deepEqual(
    left.map((name) => name.slice(0, 11)),
    ["others.sav.", "running.sav"],
  );
  assert.deepEqual(
    readdirSync(join(profile, "unfinished-writes")).map((name) => Number.parseInt(name, 10)),
    [running.pid],
  );
});
