import assert from "node:assert/strict";
import { test } from "node:test";
import { createFolderListing } from "./folder_listing.ts";

interface Asked {
  q: string;
  offset: number;
}

const PAGE = 100;

test("the pages are walked to and fro, each search from its first one on", async () => {
  const asked: string[] = [];
  let isOnline = true;
  const communityFolders = async (_operation: string, { q, offset }: Asked) => {
    asked.push(`${q} ${offset}`);
    const next = offset < 2 * PAGE ? offset + PAGE : null;
    return isOnline ? { ok: true, folders: [], next } : { ok: false, message: "Offline" };
  };
  Object.assign(globalThis, { zorv: { communityFolders } });
  const { list, hasPrevious, hasNext } = createFolderListing();
  const ends = () => [hasPrevious(), hasNext()];

  await list("start", "guns");
  assert.deepEqual(ends(), [false, true]);
  // What the player has typed meanwhile is not what he walks through.
  await list("next", "shields");
  await list("next");
  assert.deepEqual(ends(), [true, false]);
  isOnline = false;
  await assert.rejects(list("previous"), { message: "Offline" });
  isOnline = true;
  await list("previous");
  assert.deepEqual(ends(), [true, true]);
  await list("start", "shields");
  assert.deepEqual(asked, ["guns 0", "guns 100", "guns 200", "guns 100", "guns 100", "shields 0"]);
  assert.deepEqual(ends(), [false, true]);
});
