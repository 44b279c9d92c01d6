/*
 * Runs the window handlers against a small fake control that records what it is asked to do. The
 * cases cover how opacity is limited, rounded and saved, and which callers are given the focus.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type WindowControl, windowHandlers } from "./window_operations.ts";

function control(done: string[] = []): WindowControl {
  return {
    opacity: () => undefined,
    async setOpacity(value) {
      done.push(`opacity ${value}`);
    },
    // push returns the new length, so this records the save and answers true.
    save: async () => done.push("saved") > 0,
    async focus(senderId) {
      if (senderId === "closing") throw new Error("The window has gone");
      return senderId !== "hidden";
    },
    async freeMemory() {},
  };
}

const page = { sender: { id: 1 } };

test("opacity is set, then saved, and told in whole per cent", async () => {
  // 0.2 is raised to the least opacity, 0.35. 35.5 and 57.5 round up, while 57.49 stays at 57, so
  // the small addition before rounding lifts nothing else.
  const cases: [given: number, opacity: number, percent: number][] = [
    [0.5, 0.5, 50],
    [0.2, 0.35, 35],
    [0.355, 0.355, 36],
    [0.575, 0.575, 58],
    [0.5749, 0.5749, 57],
  ];
  for (const [given, opacity, percent] of cases) {
    const done: string[] = [];
    assert.deepEqual(await windowHandlers(control(done)).setWindowOpacity(page, given), {
      ok: true,
      opacity,
      message: `App opacity saved at ${percent}%.`,
    });
    assert.deepEqual(done, [`opacity ${opacity}`, "saved"]);
  }
  // The control knows no opacity here, which counts as fully opaque.
  assert.deepEqual(await windowHandlers(control()).getWindowSettings(page), { ok: true, opacity: 1 });
  const unsaved = windowHandlers({ ...control(), save: async () => false });
  assert.match((await unsaved.setWindowOpacity(page, 1)).message ?? "", /could not be saved\.$/);
});

test("only a caller with a window on the screen gets the focus", async () => {
  const { focusMainWindow } = windowHandlers(control());
  assert.deepEqual(await focusMainWindow(page), { ok: true });
  const refused = { ok: false, message: "No interactive requesting window." };
  for (const context of [
    { sender: { id: "hidden" } },
    { sender: { id: "closing" } },
    { mobile: true as const, sender: { id: "mobile:7" } },
  ]) {
    // The control would accept "mobile:7", so that refusal comes from the mobile flag alone; a
    // focus that throws counts as a refusal too.
    assert.deepEqual(await focusMainWindow(context), refused, String(context.sender.id));
  }
});
