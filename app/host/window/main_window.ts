import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { type AppWindow, openAppWindow } from "../../desktop/app_window.ts";
import { type Browser, DataInUse, NoWindow, type PageCrash } from "../../desktop/browser.ts";
import { type Rectangle, sameRectangle } from "../../desktop/geometry.ts";
import type { PrivateOrigins } from "../../desktop/private_origins.ts";
import { setBrowserOpacity } from "../../desktop/system/window_opacity.ts";
import type { CommandLine } from "../launch/command_line.ts";
import { log } from "../log.ts";
import type { OperationRegistry } from "../operation_registry.ts";
import { APP_ORIGIN, type BegunWindow } from "./begin_window.ts";
import { keepMinimumSize } from "./minimum_size.ts";
import type { WindowControl } from "./window_operations.ts";
import {
  centredOn,
  primaryDisplay,
  primaryWorkAreaSize,
  restoreWindow,
  type SavedWindow,
  saveWindowState,
  type WindowSnapshot,
  windowStateFile,
} from "./window_state.ts";
import { bindWindowState } from "./window_state_tracker.ts";

/** The page's identity among the callers of host operations. */
const MAIN_PAGE = 1;

/** A window that is being closed refuses its calls a moment before the browser ends. */
const CLOSING_MS = 1000;

/** A page that says nothing for so long may have something to lose. */
const ASKED_MS = 3000;

/** A browser that lets nobody control it says nothing. On a busy machine, another one takes half as long to begin. */
const SILENT_MS = 60_000;
/** Once it takes orders, the page comes, however slow the machine is; but nobody is to look at an empty window for ever. */
const LOADING_MS = 180_000;

/** A hung browser is ended by the next one after 20 s. */
const LEFT_BEHIND_MS = 30_000;
const LEFT_BEHIND_PAUSE_MS = 250;

/** For a browser that has started itself anew to find that it has no pipe, and to end. */
const STARTED_ANEW_MS = 5000;

/** A forced tour waits until the page has settled. */
const TOUR_DELAY_MS = 2800;

interface MainWindowSettings {
  profile: string;
  commandLine: CommandLine;
  registry: OperationRegistry;
  /** All of them, by the time when it opens. */
  subscriptions: readonly string[];
  /** The file with the script that gives the page its way to the host. */
  pageScript: string;
  onPageCrash(crash: PageCrash): void;
}

/** When the window got so far, counted from the start of this process. */
interface Opening {
  browserStarted: number;
  hadPage: number;
  loaded: number;
}

interface HostWindow extends WindowControl {
  /** Another window of ours is there, in a browser of its own, and follows the opacity of this one. */
  accompany(other: Browser): void;
  /** Brings the page into the window; undefined when the user closes it meanwhile. */
  open(begun: BegunWindow, origins: PrivateOrigins): Promise<Opening | undefined>;
  /** Brings the window to the front, once it is open. Whoever waits for somebody to want one hears of it. */
  show(): Promise<void>;
  /** Forgets a window that has gone, and settles when somebody wants to see one. */
  wanted(): Promise<void>;
  /** Whether there is none, and nobody has wanted one yet. */
  isUnwanted(): boolean;
  notify(notification: string, payload: unknown): void;
  /** Of the main display. */
  pixelRatio(): number;
  /** Settles when the window has gone; says how, unless the user closed it. */
  closed(): Promise<string>;
  /** Whether the user would be asked before it closes. */
  hasUnsaved(): Promise<boolean>;
  /** As its own button does: the user may be asked, and stay. */
  close(): Promise<void>;
  /** Ends the browser, and asks nobody. */
  end(): Promise<void>;
}

export function createMainWindow(settings: MainWindowSettings): HostWindow {
  const { commandLine, registry } = settings;
  const statePath = join(settings.profile, windowStateFile.fileName);
  let browser: Browser | undefined;
  let window: AppWindow | undefined;
  const others = new Set<Browser>();
  let opacity = 1;
  let place: WindowSnapshot | undefined;
  let isClosed = false;
  let tellClosed = (_trouble: string) => {};
  let closed = Promise.resolve("");
  let tellWanted: (() => void) | undefined;
  /** For whoever has wanted one. Where none opens, this process ends, and another launch that waits takes over. */
  let tellOpened = () => {};
  let opened = Promise.resolve();

  function expectClosing(): void {
    isClosed = false;
    closed = new Promise((resolve) => {
      tellClosed = (trouble) => {
        isClosed = true;
        resolve(trouble);
      };
    });
  }

  const save = async (): Promise<boolean> =>
    place !== undefined && saveWindowState(statePath, { ...place, opacity }, log);
  const setOpacity = async (value: number): Promise<void> => {
    opacity = value;
    const browsers = [...(browser ? [browser] : []), ...others];
    await Promise.all(browsers.map(({ pid }) => setBrowserOpacity(pid, value)));
  };

  const forceTour = (): void => {
    setTimeout(() => {
      window?.run("if (typeof zorvResetTutorials === 'function') zorvResetTutorials()").catch(() => {});
    }, TOUR_DELAY_MS).unref();
  };

  async function open(begun: BegunWindow, origins: PrivateOrigins): Promise<Opening> {
    const { executable, address, saved } = begun;
    browser = begun.browser;
    opacity = saved.opacity;
    browser.onPageCrash(settings.onPageCrash);
    const { firstPage, exited } = browser;
    // Before the window can say that it has closed, which is all that it knows of a crash.
    firstPage.then(
      () => void exited.then(tellClosed),
      () => {},
    );
    exited.then((trouble) => trouble && log(`The browser ended: ${trouble}.`));
    await Promise.race([firstPage, refuseAfter(SILENT_MS, executable)]);
    const hadPage = performance.now();
    let tellLoaded = () => {};
    const loaded = new Promise<void>((resolve) => {
      tellLoaded = resolve;
    });
    window = await openAppWindow(browser, {
      address,
      api: "zorv",
      origin: APP_ORIGIN,
      origins,
      pageScript: readFileSync(settings.pageScript, "utf8"),
      methods: registry.methods(),
      subscriptions: settings.subscriptions,
      answer: (method, args) => registry.callFromPage(MAIN_PAGE, method, args),
      onPageError: (text) => log(text, "[ZORV Page]"),
      onLoaded() {
        tellLoaded();
        if (commandLine.forceTour) forceTour();
      },
    });
    window.placement.on("close", () => tellClosed(""));

    if (opacity < 1) setBrowserOpacity(browser.pid, opacity);
    const bounds = await putInPlace(window, saved);
    place = { bounds, maximized: saved.maximized };
    bindWindowState(
      window.placement,
      (snapshot) => {
        place = snapshot;
        void save();
      },
      { normalBounds: bounds },
    );
    keepMinimumSize(window.placement);
    const trouble = await Promise.race([loaded, closed]);
    if (trouble) throw new Error(`The browser ended: ${trouble}.`);
    return { browserStarted: begun.startedAt, hadPage, loaded: performance.now() };
  }

  /**
   * After a crash, the browser that was left behind takes a moment to end, and keeps its data folder until then. On
   * Windows, one that was updated while it ran starts itself anew at the next start, and leaves our pipe behind.
   */
  async function openOnceFree(first: BegunWindow, origins: PrivateOrigins): Promise<Opening> {
    for (let begun = first; ; begun = await begun.again()) {
      try {
        return await open(begun, origins);
      } catch (error) {
        const mayStartAnew = process.platform === "win32" && begun === first && error instanceof NoWindow;
        const isLate = performance.now() - first.startedAt > LEFT_BEHIND_MS;
        if (!mayStartAnew && (isLate || !(error instanceof DataInUse))) throw error;
        await delay(mayStartAnew ? STARTED_ANEW_MS : LEFT_BEHIND_PAUSE_MS);
      }
    }
  }

  return {
    closed: () => closed,
    wanted() {
      window = undefined;
      opened = new Promise((resolve) => {
        tellOpened = resolve;
      });
      return new Promise((resolve) => {
        tellWanted = resolve;
      });
    },
    isUnwanted: () => tellWanted !== undefined,
    async open(begun, origins) {
      expectClosing();
      try {
        const opening = await Promise.race([
          openOnceFree(begun, origins),
          refuseAfter(LOADING_MS, begun.executable),
        ]);
        tellOpened();
        return window?.placement.isOpen() ? opening : undefined;
      } catch (error) {
        // Whoever closes the window while it opens has no need of an error.
        const seenOff = await Promise.race([closed.then((trouble) => !trouble), delay(CLOSING_MS, false)]);
        if (seenOff) return undefined;
        await browser?.close(CLOSING_MS);
        throw error;
      }
    },
    async show() {
      tellWanted?.();
      tellWanted = undefined;
      await opened;
      await window?.focus();
    },
    notify: (notification, payload) => window?.notify(notification, payload),
    pixelRatio: () => primaryDisplay(window?.displays ?? [])?.pixelRatio ?? 1,
    async hasUnsaved() {
      if (!window?.placement.isOpen()) return false;
      return Promise.race([window.asksBeforeClosing().catch(() => false), delay(ASKED_MS, true)]);
    },
    async close() {
      await window?.focus();
      await window?.close();
    },
    end: async () => browser?.close(),
    // The page may ask while the window is still being put in its place.
    opacity: () => (browser && !isClosed ? opacity : undefined),
    setOpacity,
    accompany(other) {
      others.add(other);
      void other.exited.then(() => others.delete(other));
    },
    save,
    async focus(senderId) {
      if (senderId !== MAIN_PAGE || !window?.placement.isOpen()) return false;
      await window.focus();
      return true;
    },
    async freeMemory() {
      if (!browser) return;
      const { session } = await browser.firstPage;
      // By itself, it keeps pictures that nobody sees, and what is left of lists, until the whole machine runs short. Of
      // that it tells its other processes alone: the page's own has to be asked.
      await Promise.allSettled([
        browser.devtools.send("Memory.simulatePressureNotification", { level: "critical" }),
        session.send("HeapProfiler.collectGarbage"),
      ]);
    },
  };
}

const refuseAfter = (ms: number, executable: string): Promise<never> =>
  new Promise((_, refuse) => {
    const reason = `${executable} does not let this application show its page. Try once more; if that does not help, a policy on this computer may forbid other programs to control the browser ("RemoteDebuggingAllowed"). Then set ZORV_BROWSER to the path of another one: Google Chrome, Chromium or Microsoft Edge.`;
    setTimeout(() => refuse(new Error(reason)), ms).unref();
  });

/** Mends what the browser could not know when it started: whether the saved place fits the displays. */
async function putInPlace({ displays, placement }: AppWindow, saved: SavedWindow): Promise<Rectangle> {
  // Nobody knows better than the browser, then, what fits.
  if (displays.length === 0) return placement.bounds();
  const { x, y, width, height } = restoreWindow(saved, displays);
  const screen = primaryDisplay(displays)?.workArea ?? { x: 0, y: 0, ...primaryWorkAreaSize(displays) };
  const bounds =
    x === undefined || y === undefined ? centredOn(screen, { width, height }) : { x, y, width, height };
  if (!sameRectangle(bounds, placement.bounds())) await placement.setBounds(bounds);
  if (saved.maximized) await placement.maximize();
  return bounds;
}
