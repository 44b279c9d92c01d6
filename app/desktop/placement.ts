import { createListeners } from "../shared/listeners.ts";
import type { WindowEvent, WindowMode, WindowPlacement } from "./desktop_window.ts";
import type { DevtoolsSession } from "./devtools_pipe.ts";
import type { Rectangle } from "./geometry.ts";
import type { PlacementReport } from "./page_protocol.ts";

/** A window reports its new size before the window system has finished with it. */
const SETTLE_MS = 300;

export interface TrackedPlacement extends WindowPlacement {
  setMode(mode: WindowMode): Promise<void>;
  /** The page has seen the window change. */
  report(placement: PlacementReport): void;
  closed(): void;
}

/** What has happened between two looks at a window. */
export function placementEvents(
  before: { mode: WindowMode; bounds: Rectangle },
  after: { mode: WindowMode; bounds: Rectangle },
): WindowEvent[] {
  const events: WindowEvent[] = [];
  const { bounds: from } = before;
  const { bounds: to } = after;
  if (before.mode !== after.mode) {
    if (before.mode === "fullscreen") events.push("leave-fullscreen");
    if (after.mode === "fullscreen") events.push("enter-fullscreen");
    if (after.mode === "maximized") events.push("maximize");
    if (before.mode === "maximized" && after.mode === "normal") events.push("unmaximize");
  }
  if (from.width !== to.width || from.height !== to.height) events.push("resize");
  if (from.x !== to.x || from.y !== to.y) events.push("move");
  return events;
}

/** Follows where one window is, and moves it. */
export async function trackPlacement(page: DevtoolsSession): Promise<TrackedPlacement> {
  const listeners = createListeners<WindowEvent>();
  const { windowId, bounds: first } = await page.send("Browser.getWindowForTarget");
  const seen = (bounds: typeof first) => ({
    mode: bounds.windowState ?? "normal",
    bounds: {
      x: bounds.left ?? 0,
      y: bounds.top ?? 0,
      width: bounds.width ?? 0,
      height: bounds.height ?? 0,
    },
  });
  let now = seen(first);
  let normal = now.bounds;
  let open = true;
  let settle: NodeJS.Timeout | undefined;
  /** What the page has reported and we have not looked at yet. */
  let said: Rectangle | undefined;

  const observe = (next: typeof now): void => {
    const events = placementEvents(now, next);
    now = next;
    if (now.mode === "normal") normal = now.bounds;
    for (const event of events) listeners.tell(event);
  };
  const look = async (): Promise<void> => {
    const { bounds } = await page.send("Browser.getWindowBounds", { windowId });
    if (open) observe(seen(bounds));
  };
  const place = async (bounds: typeof first): Promise<void> => {
    await page.send("Browser.setWindowBounds", { windowId, bounds });
    await look();
  };
  const setMode = async (mode: WindowMode): Promise<void> => {
    // The browser changes a window from one special state to another by way of the normal one alone.
    if (now.mode !== "normal" && mode !== "normal") await place({ windowState: "normal" });
    await place({ windowState: mode });
  };

  return {
    isOpen: () => open,
    mode: () => now.mode,
    bounds: () => now.bounds,
    normalBounds: () => normal,
    setMode,
    maximize: () => setMode("maximized"),
    unmaximize: () => setMode("normal"),
    async setBounds({ x, y, width, height }) {
      if (now.mode !== "normal") await setMode("normal");
      await place({ left: x, top: y, width, height });
    },
    on: listeners.on,
    report([x, y, width, height]) {
      const report = { x, y, width, height };
      said = report;
      look().then(
        () => {
          if (said === report) said = undefined;
        },
        () => {},
      );
      clearTimeout(settle);
      settle = setTimeout(() => look().catch(() => {}), SETTLE_MS).unref();
    },
    closed() {
      if (!open) return;
      // Moved in its last moment, and gone before we could look: what the page said is all there is.
      if (said && now.mode === "normal") observe({ ...now, bounds: said });
      open = false;
      clearTimeout(settle);
      listeners.tell("close");
    },
  };
}
