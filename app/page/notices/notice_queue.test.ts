import assert from "node:assert/strict";
import { test } from "node:test";
import { createNoticeQueue, type NoticeKind } from "./notice_queue.ts";

const settled = () => new Promise(setImmediate);

/** A queue whose player and whose clock the test moves. */
function startQueue() {
  const seen: string[] = [];
  const player = { isBusy: false };
  const shown: NoticeKind[] = [];
  let tick = () => {};
  const queue = createNoticeQueue({
    shown,
    isBusy: () => player.isBusy,
    pause: () =>
      new Promise<void>((resolve) => {
        tick = resolve;
      }),
  });
  async function pass(times = 1): Promise<void> {
    for (let time = 0; time < times; time++) {
      tick();
      await settled();
    }
  }
  return { ...queue, seen, player, pass };
}

test("notices open one after the other in their order, also behind one that fails", async (context) => {
  context.mock.method(console, "warn", () => {});
  const { offer, seen, pass } = startQueue();
  let closeUpdate = () => {};
  offer({ kind: "phone", show: () => seen.push("phone") });
  offer({
    kind: "sdk",
    show() {
      seen.push("sdk");
      throw new Error("no such dialog");
    },
  });
  offer({
    kind: "update",
    show() {
      seen.push("update");
      return new Promise<void>((resolve) => {
        closeUpdate = resolve;
      });
    },
  });
  await pass(5);
  assert.deepEqual(seen, ["update"]);
  closeUpdate();
  await settled();
  await pass(2);
  assert.deepEqual(seen, ["update", "sdk", "phone"]);
  // Once is enough.
  offer({ kind: "update", show: () => seen.push("update") });
  await pass();
  assert.equal(seen.at(-1), "phone");
});

test("one that had nothing to say may open later", async () => {
  const { offer, seen, pass } = startQueue();
  offer({ kind: "mod", show: () => false });
  await pass();
  offer({ kind: "mod", show: () => seen.push("mod") });
  await pass();
  assert.deepEqual(seen, ["mod"]);
});

test("one that is put off comes again", async () => {
  const { offer, putOff, seen, pass } = startQueue();
  let close = () => {};
  const show = () => {
    seen.push("update");
    return new Promise<void>((resolve) => {
      close = resolve;
    });
  };
  offer({ kind: "update", show });
  await pass();
  assert.ok(putOff());
  close();
  await settled();
  await pass();
  assert.deepEqual(seen, ["update", "update"]);
  close();
  await settled();
  assert.ok(!putOff());
});

test("nothing opens over the welcome, or over what the player does", async () => {
  const { offer, hold, seen, player, pass } = startQueue();
  let closeWelcome = () => {};
  hold(
    new Promise<void>((resolve) => {
      closeWelcome = resolve;
    }),
  );
  hold(Promise.reject(new Error("a tour that could not open")));
  offer({ kind: "update", show: () => seen.push("update") });
  await pass(3);
  player.isBusy = true;
  closeWelcome();
  await pass(3);
  assert.deepEqual(seen, []);
  player.isBusy = false;
  await pass();
  assert.deepEqual(seen, ["update"]);
});
