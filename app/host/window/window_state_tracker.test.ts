/*
 * Follows bindWindowState through drags, fullscreen and closing, with a fake window and a mocked
 * clock. A test changes the window's state, which calls the tracker's listeners; the tracker's own
 * requests change the same state and raise events in turn, as a real window would. What it saves
 * and what it asks for are collected in two lists, and the order of entries matters in both.
 */
import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import type { WindowEvent, WindowMode, WindowPlacement } from "../../desktop/desktop_window.ts";
import type { Rectangle } from "../../desktop/geometry.ts";
import type { WindowSnapshot } from "./window_state.ts";
import { bindWindowState, type TrackerOptions } from "./window_state_tracker.ts";

const rectangle = (x: number, width: number): Rectangle => ({ x, y: 0, width, height: 600 });
const HOME = rectangle(10, 900);
const SCREEN = rectangle(0, 1920);

/** A window in the user's hands, and what was saved of it. */
function track({ mock }: TestContext, options?: TrackerOptions, first: WindowMode = "normal") {
  mock.timers.enable({ apis: ["setTimeout"] });
  const listeners = new Map<WindowEvent, () => void>();
  const saved: WindowSnapshot[] = [];
  const asked: string[] = [];
  let open = true;
  let now = { mode: first, bounds: first === "normal" ? HOME : SCREEN };
  // A window that starts maximised reports the whole screen here, since it has never been seen in
  // its windowed size.
  let normal = now.bounds;

  // The state changes before the listeners run, because they read mode and bounds from the window.
  // Only a normal window changes its windowed rectangle.
  const change = (mode: WindowMode, bounds: Rectangle, ...events: WindowEvent[]) => {
    now = { mode, bounds };
    if (mode === "normal") normal = bounds;
    for (const event of events) listeners.get(event)?.();
  };
  const window: WindowPlacement = {
    isOpen: () => open,
    mode: () => now.mode,
    bounds: () => now.bounds,
    normalBounds: () => normal,
    async setBounds(bounds) {
      asked.push("setBounds");
      change("normal", bounds, "resize");
    },
    async maximize() {
      asked.push("maximize");
      change("maximized", SCREEN, "maximize");
    },
    async unmaximize() {
      asked.push("unmaximize");
      change("normal", normal, "unmaximize");
    },
    on(event, listener) {
      listeners.set(event, listener);
      return () => void listeners.delete(event);
    },
  };
  const undo = bindWindowState(window, (snapshot) => saved.push(snapshot), options);
  return {
    saved,
    asked,
    undo,
    change,
    close() {
      // The window counts as closed before its listener hears of it, so that saving must not
      // depend on an open window.
      open = false;
      listeners.get("close")?.();
    },
    /** In steps, so that what the window is asked for can happen in between. */
    async pass(ms: number) {
      for (let step = 0; step < ms; step += 10) {
        mock.timers.tick(10);
        // Lets a restore that awaits one request go on to its next before the clock moves again.
        await Promise.resolve();
      }
    },
  };
}

test("a drag is saved once, when it has ended", async (context) => {
  const { saved, change, pass } = track(context);
  // Each move restarts the delay of 500 ms, so 490 ms are never enough; the last 10 complete it
  // after the third move.
  for (const x of [20, 30, 40]) {
    change("normal", rectangle(x, 900), "move");
    await pass(490);
  }
  assert.deepEqual(saved, []);
  await pass(10);
  assert.deepEqual(saved, [{ bounds: rectangle(40, 900), maximized: false }]);
});

test("a maximised or minimised window keeps its windowed rectangle", async (context) => {
  const { saved, change, close, pass } = track(context);
  change("maximized", SCREEN, "maximize", "resize");
  await pass(500);
  // A minimised window's rectangle is ignored, but the resize still starts a save. Closing saves
  // at once and cancels that one, so there are two entries and not three.
  change("minimized", rectangle(0, 0), "resize");
  close();
  await pass(1000);
  const maximized = { bounds: HOME, maximized: true };
  assert.deepEqual(saved, [maximized, maximized]);
});

test("a window that opened maximised is told its windowed rectangle", (context) => {
  // Without the option the tracker would take the screen's rectangle for the windowed one.
  const { saved, close } = track(context, { normalBounds: HOME }, "maximized");
  close();
  assert.deepEqual(saved, [{ bounds: HOME, maximized: true }]);
});

test("closing in fullscreen saves the place from before", (context) => {
  const { saved, change, close } = track(context);
  change("normal", rectangle(50, 900), "move");
  change("fullscreen", SCREEN, "enter-fullscreen", "resize");
  close();
  const before = { bounds: rectangle(50, 900), maximized: false };
  // One save comes on entering fullscreen, which also cancels the one the move had started, and
  // one on closing.
  assert.deepEqual(saved, [before, before]);
});

test("after fullscreen the window returns to its place, however late the system moves it", async (context) => {
  const { saved, asked, change, pass } = track(context);
  change("fullscreen", SCREEN, "enter-fullscreen", "resize");
  // The window is back in normal mode but still fills the screen, so the first attempt, made at
  // once, asks for setBounds.
  change("normal", SCREEN, "leave-fullscreen");
  await pass(200);
  // The system interferes after 200 ms. The attempt at 360 ms finds the window maximised and
  // undoes that; its rectangle is then right again, so no second setBounds follows.
  change("maximized", SCREEN, "maximize", "resize");
  await pass(1100);
  assert.deepEqual(asked, ["setBounds", "unmaximize"]);
  assert.ok(saved.length > 1);
  for (const snapshot of saved) assert.deepEqual(snapshot, { bounds: HOME, maximized: false });
});

test("a window that was maximised before fullscreen is so again", async (context) => {
  const { saved, asked, change, pass } = track(context);
  change("maximized", SCREEN, "maximize");
  change("fullscreen", SCREEN, "enter-fullscreen");
  change("normal", SCREEN, "leave-fullscreen", "resize");
  // The attempts end after 721 ms and the save follows 500 ms later, at about 1221.
  await pass(1300);
  assert.deepEqual(asked, ["maximize"]);
  assert.deepEqual(saved.at(-1), { bounds: HOME, maximized: true });
});

test("the restore leaves a window alone that is minimised, fullscreen again or closed", async (context) => {
  const { asked, change, close, pass } = track(context);
  change("fullscreen", SCREEN, "enter-fullscreen");
  // The attempts at 0 and 120 ms find a minimised window and do nothing; entering fullscreen again
  // cancels those at 360 and 720.
  change("minimized", SCREEN, "leave-fullscreen");
  await pass(200);
  change("fullscreen", SCREEN, "enter-fullscreen");
  await pass(1000);
  // The mode is still fullscreen when the event comes, so the immediate attempt does nothing, and
  // closing cancels the rest.
  change("fullscreen", SCREEN, "leave-fullscreen");
  close();
  await pass(1000);
  assert.deepEqual(asked, []);
});

test("the undo ends everything, what was about to happen too", async (context) => {
  const { saved, change, close, undo, pass } = track(context);
  change("normal", SCREEN, "resize");
  // A save is waiting at this point and has to be cancelled; the later resize and close must find
  // no listener.
  undo();
  change("normal", HOME, "resize");
  close();
  await pass(1000);
  assert.deepEqual(saved, []);
});
