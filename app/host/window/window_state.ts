import type { Display, Rectangle } from "../../desktop/geometry.ts";
import { messageOf } from "../../shared/errors.ts";
import type { UserDataFileDefinition } from "../../shared/profile_stores.ts";
import { readWholeText } from "../files/held_files.ts";
import { queueSettingsWrite } from "../files/write_queue.ts";
import { writeFileWhole } from "../files/write_whole.ts";

export const windowStateFile: UserDataFileDefinition = {
  key: "windowState",
  label: "Window Size / Position / Opacity",
  fileName: "window-state.json",
};

export const DEFAULT_WINDOW_BOUNDS = { width: 1280, height: 820, minWidth: 360, minHeight: 360 } as const;

const { minWidth, minHeight } = DEFAULT_WINDOW_BOUNDS;

type Size = Pick<Rectangle, "width" | "height">;

/** Where a window is to come back: its windowed rectangle, even while it fills the screen. */
export interface WindowSnapshot {
  bounds: Rectangle;
  maximized: boolean;
}

interface WindowState extends WindowSnapshot {
  opacity: number;
}

/** What the file says, before anyone knows the displays. It has both `x` and `y` or neither. */
export interface SavedWindow extends Partial<Rectangle> {
  maximized: boolean;
  opacity: number;
}

/** Fits the displays; without a position, the window is to be centred. */
interface RestoredWindow extends SavedWindow {
  width: number;
  height: number;
}

export function clampWindowOpacity(value: unknown): number {
  // On its way from the page, a value that is no number becomes null, which would count as 0.
  const opacity = Number(value ?? 1);
  return Number.isFinite(opacity) ? Math.min(1, Math.max(0.35, opacity)) : 1;
}

// The window system takes whole numbers alone.
const wholeRectangle = ({ x, y, width, height }: Rectangle): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.round(width),
  height: Math.round(height),
});

/** The displays may be an empty list, here and below: the system could not tell. */
export const primaryDisplay = (displays: readonly Display[]): Display | undefined =>
  displays.find(({ primary }) => primary) ?? displays[0];

export function primaryWorkAreaSize(displays: readonly Display[]): Size {
  const area = primaryDisplay(displays)?.workArea;
  return {
    width: area?.width || DEFAULT_WINDOW_BOUNDS.width,
    height: area?.height || DEFAULT_WINDOW_BOUNDS.height,
  };
}

export function defaultWindowSizeForDisplay(displays: readonly Display[]): Size {
  const area = primaryWorkAreaSize(displays);
  return {
    width: Math.min(DEFAULT_WINDOW_BOUNDS.width, Math.max(minWidth, Math.floor(area.width * 0.72))),
    height: Math.min(DEFAULT_WINDOW_BOUNDS.height, Math.max(minHeight, Math.floor(area.height * 0.85))),
  };
}

const isNumber = (value: unknown): value is number => Number.isFinite(value);

const isRectangle = (bounds: Partial<Rectangle>): bounds is Rectangle =>
  [bounds.x, bounds.y, bounds.width, bounds.height].every(isNumber);

/** The area that two rectangles share; 0 when they only touch. */
function overlap(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(0, width) * Math.max(0, height);
}

/**
 * The size of the display that holds most of the window; of the primary one for a window that lies on none.
 * The whole display counts: a snapped window's invisible borders reach beyond the work area, and a window
 * held to that would shrink a little each time it comes back.
 */
function displaySizeForBounds(bounds: Partial<Rectangle>, displays: readonly Display[]): Size {
  let best = primaryDisplay(displays);
  if (!best) return primaryWorkAreaSize(displays);
  if (isRectangle(bounds)) {
    for (const display of displays) {
      if (overlap(bounds, display.bounds) > overlap(bounds, best.bounds)) best = display;
    }
  }
  const { width, height } = best.bounds;
  return { width, height };
}

function sanitizeWindowSize(saved: SavedWindow, displays: readonly Display[]): Size {
  const usual = defaultWindowSizeForDisplay(displays);
  const { width = usual.width, height = usual.height, maximized } = saved;
  // Nobody leaves a window that small on purpose; a maximised one doesn't show its size.
  if (!maximized && (width < minWidth || height < minHeight)) return usual;
  const limit = displaySizeForBounds(saved, displays);
  return {
    width: Math.min(limit.width, Math.max(minWidth, width)),
    height: Math.min(limit.height, Math.max(minHeight, height)),
  };
}

/** Drops a position from which the user could not see the window. */
function ensureWindowOnScreen(window: RestoredWindow, displays: readonly Display[]): RestoredWindow {
  if (isRectangle(window) && displays.some(({ workArea }) => overlap(window, workArea) > 0)) return window;
  const { x, y, ...placeless } = window;
  return placeless;
}

export const restoreWindow = (saved: SavedWindow, displays: readonly Display[]): RestoredWindow =>
  ensureWindowOnScreen({ ...saved, ...sanitizeWindowSize(saved, displays) }, displays);

/** A window larger than the area starts at its corner, so that the title bar can be reached. */
export const centredOn = (area: Rectangle, { width, height }: Size): Rectangle =>
  wholeRectangle({
    x: area.x + Math.max(0, area.width - width) / 2,
    y: area.y + Math.max(0, area.height - height) / 2,
    width,
    height,
  });

/** Never fails: a window opens whatever the file holds. */
export async function readSavedWindow(path: string): Promise<SavedWindow> {
  try {
    return parseSavedWindow(await readWholeText(path));
  } catch {
    return { maximized: false, opacity: 1 };
  }
}

function parseSavedWindow(text: string): SavedWindow {
  const { bounds, maximized, opacity } = JSON.parse(text) as Record<string, unknown>;
  const { x, y, width, height } = (bounds ?? {}) as Record<string, unknown>;
  return {
    ...(isNumber(x) && isNumber(y) && { x: Math.round(x), y: Math.round(y) }),
    ...(isNumber(width) && { width: Math.round(width) }),
    ...(isNumber(height) && { height: Math.round(height) }),
    maximized: Boolean(maximized),
    opacity: clampWindowOpacity(opacity),
  };
}

/** What the window's file is to say in the end. */
let latest: WindowState | undefined;

/** Tells whether it was saved; a place that can't be is no reason to disturb the user. */
export async function saveWindowState(
  path: string,
  state: WindowState,
  warn: (text: string) => void,
): Promise<boolean> {
  const { bounds, maximized, opacity } = state;
  const saved = { bounds: wholeRectangle(bounds), maximized, opacity: clampWindowOpacity(opacity) };
  latest = saved;
  try {
    await queueSettingsWrite(path, async () => {
      // Each move asks for a save, and a quit, which waits only so long, must not lose the last one behind the others.
      if (saved === latest) await writeFileWhole(path, JSON.stringify(saved, null, 2));
    });
    return true;
  } catch (error) {
    warn(`Could not save window state: ${messageOf(error)}`);
    return false;
  }
}
