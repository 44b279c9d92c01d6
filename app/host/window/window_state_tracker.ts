import type { WindowPlacement } from "../../desktop/desktop_window.ts";
import { type Rectangle, sameRectangle } from "../../desktop/geometry.ts";
import type { WindowSnapshot } from "./window_state.ts";

export interface TrackerOptions {
  /** For a window that opened maximised, and so has not shown its windowed rectangle yet. */
  normalBounds?: Rectangle;
  saveDelay?: number;
  restoreDelay?: number;
}

/** The process need not wait for it: the closing window saves its place by itself. */
const later = (run: () => void, ms: number): NodeJS.Timeout => setTimeout(run, ms).unref();

/** Saves where the window is to come back, and brings it back there after fullscreen. */
export function bindWindowState(
  window: WindowPlacement,
  saveState: (snapshot: WindowSnapshot) => void,
  { normalBounds = window.normalBounds(), saveDelay = 500, restoreDelay = 120 }: TrackerOptions = {},
): () => void {
  let place: WindowSnapshot = { bounds: normalBounds, maximized: window.mode() === "maximized" };
  let saveTimer: NodeJS.Timeout | undefined;
  let restoreTimers: NodeJS.Timeout[] = [];

  const capture = (): void => {
    const mode = window.mode();
    // On the way out of fullscreen the window passes through places that are not the user's.
    if (restoreTimers.length > 0 || mode === "fullscreen" || mode === "minimized") return;
    const seen = window.normalBounds();
    const usable = mode === "normal" && seen.width > 0 && seen.height > 0;
    place = { bounds: usable ? seen : place.bounds, maximized: mode === "maximized" };
  };
  const saveNow = (): void => {
    clearTimeout(saveTimer);
    saveState(place);
  };
  const scheduleSave = (): void => {
    capture();
    clearTimeout(saveTimer);
    saveTimer = later(saveNow, saveDelay);
  };
  const stopRestoring = (): void => {
    for (const timer of restoreTimers) clearTimeout(timer);
    restoreTimers = [];
  };

  const restore = async (): Promise<void> => {
    const mode = window.mode();
    if (!window.isOpen() || mode === "fullscreen" || mode === "minimized") return;
    const { bounds, maximized } = place;
    if (maximized) {
      if (mode !== "maximized") await window.maximize();
      return;
    }
    if (mode === "maximized") await window.unmaximize();
    if (!sameRectangle(window.bounds(), bounds)) await window.setBounds(bounds);
  };
  // A window that closes meanwhile needs no place any more.
  const tryRestore = () => void restore().catch(() => {});

  const undo = [
    window.on("resize", scheduleSave),
    window.on("move", scheduleSave),
    window.on("maximize", scheduleSave),
    window.on("unmaximize", scheduleSave),
    window.on("enter-fullscreen", () => {
      stopRestoring();
      saveNow();
    }),
    window.on("leave-fullscreen", () => {
      stopRestoring();
      // The window system finishes its own restore some time later, so ours is repeated until it holds.
      restoreTimers = [
        ...[1, 3, 6].map((times) => later(tryRestore, times * restoreDelay)),
        later(
          () => {
            stopRestoring();
            scheduleSave();
          },
          6 * restoreDelay + 1,
        ),
      ];
      tryRestore();
    }),
    window.on("close", () => {
      stopRestoring();
      saveNow();
    }),
  ];
  return () => {
    for (const stop of undo) stop();
    stopRestoring();
    clearTimeout(saveTimer);
  };
}
