/*
 * Drives `createNativeCardCapture` with windows that only pretend to draw and that write down when
 * they are opened, reloaded and closed. Each test decides by the number of the drawing what comes
 * of it, and then compares the written events with the ones it expects. Covered are failing
 * windows, cards that can't be drawn, drawings that hang, and the window's end.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { CardFault, type CardWindow } from "./card_window.ts";
import { createNativeCardCapture } from "./native_card_capture.ts";

/** One pixel. */
const PNG =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==";

/** Windows that draw what `draw` says. */
function windowsOf(draw: (turn: number) => Promise<object>) {
  const events: string[] = [];
  // Counted across all windows, so a second try in a new window is turn 2, not turn 1 again.
  let turns = 0;
  let opened = 0;
  const open = async (): Promise<CardWindow> => {
    const number = ++opened;
    events.push(`open ${number}`);
    return {
      async reload() {
        events.push(`reload ${number}`);
      },
      run: () => draw(++turns),
      picture: async () => PNG,
      clear: async () => {},
      async close() {
        events.push(`close ${number}`);
      },
    };
  };
  return { events, open };
}

/**
 * A height of 800 fits into one tile, so no shifting or joining calls `run` as well, and one turn
 * stands for one drawing.
 */
const drawn = (fields: object = {}) => ({ errors: [], warnings: [], height: 800, ...fields });

const ITEM = { name: "Thornwick" };

test("a window that fails is replaced once; a card that can't be drawn is told of", async () => {
  // With one failure, window 1 is closed and window 2 draws the card. With two, both are closed
  // and the error gets out, without a third try. A `CardFault` costs only a reload, as another
  // window would not help.
  const cases: [failures: number, error: Error, events: string[]][] = [
    [1, new Error("The browser has gone"), ["open 1", "close 1", "open 2"]],
    [2, new Error("The browser has gone"), ["open 1", "close 1", "open 2", "close 2"]],
    [1, new CardFault("No template"), ["open 1", "reload 1"]],
  ];
  for (const [failures, error, expected] of cases) {
    const { events, open } = windowsOf(async (turn) => {
      if (turn <= failures) throw error;
      return drawn();
    });
    const { captureNativeCard } = createNativeCardCapture(open);
    const outcome = await captureNativeCard(ITEM).catch((reason) => reason);
    assert.deepEqual(events, expected);
    // Three events occur only in the case where the second try succeeds; in the others the very
    // same error object must come out.
    if (expected.length === 3) assert.equal(outcome.cssHeight, 800);
    else assert.equal(outcome, error);
    // Whatever happened before, the next card is drawn: the turns that fail are used up by now.
    assert.equal((await captureNativeCard(ITEM)).ok, true);
  }
});

test("only what is drawn whole becomes a picture", async () => {
  const cases: [result: object, message: string][] = [
    [{ errors: ["Font failed: A", "Font failed: B"] }, "Font failed: A; Font failed: B"],
    [{ height: 7 }, "Item card is too tall to capture safely."],
    [{ height: 12_000.5 }, "Item card is too tall to capture safely."],
    [{ height: null }, "Item card is too tall to capture safely."],
  ];
  // The heights lie just outside the limits: 7 is below 8, 12000.5 is rounded up to 12001, and
  // null is rounded to 0.
  for (const [result, message] of cases) {
    const { captureNativeCard } = createNativeCardCapture(windowsOf(async () => drawn(result)).open);
    await assert.rejects(captureNativeCard(ITEM), { message });
  }
});

test("a drawing that hangs keeps the next card waiting no longer than it may", async () => {
  // What is waited for would not keep this process running.
  const running = setInterval(() => {}, 1000);
  // The first card uses up turns 1 and 2 in windows 1 and 2, each closed when its time is over.
  // The card behind it gets turn 3 in window 3.
  const { events, open } = windowsOf((turn) =>
    turn <= 2 ? new Promise(() => {}) : Promise.resolve(drawn()),
  );
  const { captureNativeCard } = createNativeCardCapture(open, { tryMs: 20 });
  const hung = captureNativeCard(ITEM);
  // Asked for while the first still hangs, so it has to wait its turn.
  const next = captureNativeCard(ITEM);
  await assert.rejects(hung, /took too long/);
  assert.equal((await next).ok, true);
  assert.deepEqual(events, ["open 1", "close 1", "open 2", "close 2", "open 3"]);
  clearInterval(running);
});

test("the window goes when no more cards come, and at the end", async () => {
  let finish = () => {};
  const finished = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const { events, open } = windowsOf(async (turn) => {
    if (turn > 2) await finished;
    return drawn();
  });
  // Looks again every millisecond, and would go on without end if the event never came.
  const happened = async (event: string) => {
    while (!events.includes(event)) await delay(1);
  };
  const { captureNativeCard, close } = createNativeCardCapture(open, { idleMs: 1 });
  await captureNativeCard(ITEM);
  // One idle millisecond is enough for the window to go; the card after this needs window 2.
  await happened("close 1");

  const running = captureNativeCard(ITEM);
  // The rejection is awaited only further down, but its handler has to be there from the start, or
  // Node would count it as unhandled.
  const refused = assert.rejects(captureNativeCard(ITEM), { message: "Native capture session is closed" });
  await happened("open 2");
  const closed = close();
  finish();
  assert.equal((await running).ok, true);
  await Promise.all([refused, closed]);
  // There is no "open 3": the refused card never got a window.
  assert.deepEqual(events, ["open 1", "close 1", "open 2", "close 2"]);
});
