import type { Rectangle } from "./geometry.ts";

export interface BrowserStart {
  /** The browser's own data: local storage, caches. */
  dataFolder: string;
  /** Named to the window system, which groups the windows by it. */
  windowClass: string;
  /** What the window shows until the page comes. */
  firstPage: string;
  bounds: Partial<Rectangle>;
  headless: boolean;
  /** Draws as soon as there is something to draw, and not in the time of a screen. */
  isUnpaced?: boolean;
  /** Also open the DevTools port on the loopback address; 0 lets the browser choose. */
  devtoolsPort: number | undefined;
}

interface Surroundings {
  platform: NodeJS.Platform;
  root: boolean;
  env: Readonly<Record<string, string | undefined>>;
  isShortOfSharedMemory?: boolean;
}

/** What would draw over the page, recolour its controls, or stop it while the game covers the screen. */
const UNWANTED_FEATURES = [
  "CalculateNativeWinOcclusion",
  "Translate",
  "MediaRouter",
  "GlobalMediaControls",
  "ForcedColors",
  // A page that a program of this computer serves is part of ours, and the player would be asked whether it may come.
  "LocalNetworkAccessChecks",
  // A second process for the next page starts while ours does, and there is no next page.
  "SpareRendererForSitePerProcess",
];

export function browserArguments(start: BrowserStart, surroundings: Surroundings): string[] {
  const { platform, root, env, isShortOfSharedMemory = false } = surroundings;
  const { x, y, width, height } = start.bounds;
  const optional: [wanted: boolean, argument: string][] = [
    [width !== undefined && height !== undefined, `--window-size=${width},${height}`],
    [x !== undefined && y !== undefined, `--window-position=${x},${y}`],
    [start.headless, "--headless"],
    // Without a screen there is still one to lay the window out for.
    [start.headless, "--screen-info={1920x1080}"],
    [start.isUnpaced === true, "--disable-gpu-vsync"],
    [start.isUnpaced === true, "--disable-frame-rate-limit"],
    [start.devtoolsPort !== undefined, `--remote-debugging-port=${start.devtoolsPort}`],
    // The browser refuses to run as root with its sandbox; "--test-type" hides the warning about it.
    [root, "--no-sandbox"],
    [root, "--test-type"],
    // Where that has run out, the page crashes. Files do as well.
    [isShortOfSharedMemory, "--disable-dev-shm-usage"],
    // Windows of native Wayland clients can be neither placed nor made see-through. Where there is no X server, some
    // sessions don't tell the browser, which would look for one and end.
    [platform === "linux" && !start.headless, `--ozone-platform=${env.DISPLAY ? "x11" : "wayland"}`],
    // Nothing here is worth a question for the password of the system's keyring.
    [platform === "linux", "--password-store=basic"],
    [platform === "darwin", "--use-mock-keychain"],
    // Started by an administrator, or by a program that Windows does not know yet, the browser would start itself anew
    // as any user does. Our pipe would stay with the one that ends.
    [platform === "win32", "--do-not-de-elevate"],
    [platform === "win32", "--edge-skip-compat-layer-relaunch"],
  ];
  return [
    `--app=${start.firstPage}`,
    `--user-data-dir=${start.dataFolder}`,
    `--class=${start.windowClass}`,
    "--remote-debugging-pipe",
    "--no-first-run",
    "--no-default-browser-check",
    "--no-service-autorun",
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-default-apps",
    "--disable-extensions",
    "--disable-sync",
    "--disable-quic",
    "--disable-pinch",
    "--hide-crash-restore-bubble",
    "--force-dark-mode",
    // The game covers the whole screen; the page must keep its pace behind it.
    "--disable-backgrounding-occluded-windows",
    "--disable-renderer-backgrounding",
    "--disable-background-timer-throttling",
    `--disable-features=${UNWANTED_FEATURES.join(",")}`,
    ...optional.filter(([wanted]) => wanted).map(([, argument]) => argument),
  ];
}
