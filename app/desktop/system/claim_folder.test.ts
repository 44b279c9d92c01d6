/*
 * Tries claimFolder on real sockets and folders, with rivals both in this process and in spawned
 * ones. The cases follow an owner's life: claimed and released, crashed, about to end, spoken to
 * by strangers, and a folder that can't be made at all.
 */
import assert from "node:assert/strict";
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { claimFolder, ownerAddress } from "./claim_folder.ts";

const root = temporaryFolder();

const nothing = () => {};

/** Another process that has claimed the folder. */
async function startOwner(folder: string, onOtherLaunch: string): Promise<ChildProcess> {
  // The relative import is resolved from the working directory, so the tests must start at the
  // root of the project. The interval keeps the process alive, since the owner's server is
  // unreferenced and would not.
  const script = `import { claimFolder, ownerAddress } from "./app/desktop/system/claim_folder.ts";
    const { owned } = await claimFolder(${JSON.stringify(folder)}, () => { ${onOtherLaunch} });
    console.log(owned);
    setInterval(() => {}, 1000);`;
  const owner = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", script], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  // The first output comes once the claim has settled, so callers get an owner that already
  // listens.
  const [said] = await once(owner.stdout, "data");
  assert.equal(String(said), "true\n");
  return owner;
}

test("a folder has one owner, who hears of every other launch", async () => {
  // 120 characters, over the 100 bytes allowed for a socket's path: outside Windows this owner
  // listens in the shared temporary folder instead.
  const long = join(root, "deep".repeat(30));
  for (const folder of [join(root, "new", "folder"), long]) {
    let launches = 0;
    const first = await claimFolder(folder, () => launches++);
    assert.ok(first.owned);
    assert.deepEqual(await claimFolder(folder, nothing), { owned: false });
    assert.deepEqual(await claimFolder(folder, nothing), { owned: false });
    // The owner replies after its callback has run, so both launches are counted by now.
    assert.equal(launches, 2);

    first.release();
    const next = await claimFolder(folder, nothing);
    assert.ok(next.owned, "free again");
    next.release();
  }
});

test("what a crashed process left is taken over, by one launch alone", async () => {
  const folder = join(root, "crashed");
  const owner = await startOwner(folder, "");
  assert.deepEqual(await claimFolder(folder, nothing), { owned: false });
  owner.kill("SIGKILL");
  await once(owner, "exit");

  // All eight may find the dead owner's address. Making the turn folder succeeds for one at a
  // time; the others pause, try again and are answered by the new owner.
  const claims = await Promise.all(Array.from({ length: 8 }, () => claimFolder(folder, nothing)));
  const owners = claims.filter((claim) => claim.owned);
  assert.equal(owners.length, 1);
  for (const claim of owners) claim.release();
});

test("a launch while the owner ends waits for that, then has the folder", async () => {
  const folder = join(root, "ending");
  // Virus scanners hold up what it still writes.
  await startOwner(folder, "setTimeout(() => process.exit(), 6000); throw new Error('The window has gone');");
  // The callback's error leaves the line open until the owner exits after 6 seconds. That is below
  // the 20 seconds after which a silent owner counts as present.
  const claim = await claimFolder(folder, nothing);
  assert.ok(claim.owned);
  claim.release();
});

test("rubbish and silence do no harm", async () => {
  const folder = join(root, "rubbish");
  let launches = 0;
  const owner = await claimFolder(folder, () => launches++);
  assert.ok(owner.owned);
  const address = await ownerAddress(folder, process.platform);
  const silent = connect(address);
  const rude = connect(address);
  // Without resume() nothing would read the socket, and its end could go unnoticed.
  rude.resume().write("GET / HTTP/1.1");
  await once(rude, "close");
  assert.equal(launches, 0);
  // The silent connection is still open here and must not keep a proper launch from its answer.
  assert.deepEqual(await claimFolder(folder, nothing), { owned: false });
  silent.destroy();
  owner.release();
});

test("where nothing can be claimed, the window still opens", async () => {
  const file = join(root, "file");
  writeFileSync(file, "");
  // A folder can't be made beneath a file, so claimFolder falls back to a claim whose release does
  // nothing.
  assert.equal((await claimFolder(join(file, "folder"), nothing)).owned, true);
});
