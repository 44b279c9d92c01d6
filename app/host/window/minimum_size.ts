import type { WindowPlacement } from "../../desktop/desktop_window.ts";
import { type Rectangle, sameRectangle } from "../../desktop/geometry.ts";
import { DEFAULT_WINDOW_BOUNDS } from "./window_state.ts";

/** A window that keeps its size for so long is in nobody's hands any more. */
const LEFT_ALONE_MS = 1000;

/** The browser has no least size for a window, so one that was left too small is put right afterwards. */
export function keepMinimumSize(
  window: WindowPlacement,
  { minWidth, minHeight }: Record<"minWidth" | "minHeight", number> = DEFAULT_WINDOW_BOUNDS,
): () => void {
  let timer: NodeJS.Timeout | undefined;
  /** Some window systems size all windows themselves, and would undo ours for ever. */
  let insisted: Rectangle | undefined;

  const mend = (): void => {
    if (!window.isOpen() || window.mode() !== "normal") return;
    const bounds = window.bounds();
    const { width, height } = bounds;
    const least = { ...bounds, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    if (sameRectangle(bounds, least)) {
      insisted = undefined;
    } else if (!insisted || !sameRectangle(insisted, bounds)) {
      insisted = bounds;
      window.setBounds(least).catch(() => {});
    }
  };
  return window.on("resize", () => {
    clearTimeout(timer);
    timer = setTimeout(mend, LEFT_ALONE_MS).unref();
  });
}
