/*
 * Turns the browser's first page into the main window. Reading the displays, tracking the
 * placement and opening the page channel run side by side on one session, and their results are
 * joined in the returned object. Placement reports go from the page through the channel to the
 * tracker, which is closed when the page or the browser ends.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { Browser } from "./browser.ts";
import { readDisplays } from "./displays.ts";
import type { Display } from "./geometry.ts";
import { openPageChannel, type PageChannel } from "./page_channel.ts";
import type { PageSetup } from "./page_protocol.ts";
import { type TrackedPlacement, trackPlacement } from "./placement.ts";
import { type PrivateOrigins, servePrivateOrigins } from "./private_origins.ts";

export interface MainWindowOptions extends PageSetup {
  origins: PrivateOrigins;
  pageScript: string;
  answer(method: string, args: unknown[]): unknown;
}

export interface MainWindow extends PageChannel {
  readonly placement: TrackedPlacement;
  readonly displays: readonly Display[];
  /** Settles when the page has run its scripts, or when there is no window to wait for any more. */
  load(address: string): Promise<void>;
  /** After every completed load, the first included. */
  onLoaded(listener: () => void): () => void;
  onPageError(listener: (text: string) => void): () => void;
  /** Runs an expression in the page; what it gives is not told. */
  run(expression: string): Promise<void>;
  focus(): Promise<void>;
}

/** A page that crashes again at once is left alone, so that it can't keep the machine busy. */
const CRASH_PAUSE_MS = 1000;

export async function takeMainWindow(browser: Browser, options: MainWindowOptions): Promise<MainWindow> {
  const { id, session } = await browser.firstPage;
  // openPageChannel writes every option it doesn't name into the page's script as JSON, so the
  // origins are taken out first.
  const { origins, ...channel } = options;

  // Reports may come in before the tracker is there; until this is set they are dropped.
  let placement: TrackedPlacement | undefined;
  const [displays, tracked, { notify }] = await Promise.all([
    readDisplays(session),
    trackPlacement(session),
    openPageChannel(session, {
      ...channel,
      frameId: id,
      onPlacement: (report) => placement?.report(report),
    }),
    servePrivateOrigins(session, origins),
    session.send("Page.enable"),
  ]);
  placement = tracked;

  // A detachment that names no target counts as this page's. The browser's exit may follow it, but
  // closed() acts only once, so listeners hear a single "close".
  browser.devtools.on("Target.detachedFromTarget", ({ targetId }) => {
    if (!targetId || targetId === id) tracked.closed();
  });
  browser.exited.then(() => tracked.closed());

  session.on("Inspector.targetCrashed", async () => {
    await delay(CRASH_PAUSE_MS);
    session.send("Page.reload").catch(() => {});
  });

  return {
    placement: tracked,
    displays,
    notify,
    async load(address) {
      // Listens before it navigates, or a load event that comes ahead of the navigation's reply
      // would be missed.
      const loaded = new Promise<void>((resolve) => {
        const undo = session.on("Page.loadEventFired", () => {
          undo();
          resolve();
        });
      });
      await session.send("Page.navigate", { url: address });
      await Promise.race([loaded, browser.exited]);
    },
    onLoaded: (listener) => session.on("Page.loadEventFired", listener),
    // A thrown string has no description and gets its place instead. Lines count from 0:
    // "Uncaught" at lineNumber 11 without a url reads "Uncaught (page:12)".
    onPageError: (listener) =>
      session.on("Runtime.exceptionThrown", ({ exceptionDetails: { text, exception, url, lineNumber } }) =>
        listener(exception?.description ?? `${text} (${url ?? "page"}:${lineNumber + 1})`),
      ),
    async run(expression) {
      await session.send("Runtime.evaluate", { expression, awaitPromise: true });
    },
    async focus() {
      if (tracked.mode() === "minimized") await tracked.setMode("normal");
      await session.send("Page.bringToFront");
    },
  };
}
