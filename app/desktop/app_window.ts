import { setTimeout as delay } from "node:timers/promises";
import type { Browser } from "./browser.ts";
import type { DevtoolsSession } from "./devtools_pipe.ts";
import type { Display } from "./geometry.ts";
import { openPageChannel, type PageChannel } from "./page_channel.ts";
import type { PageSetup } from "./page_protocol.ts";
import { type TrackedPlacement, trackPlacement } from "./placement.ts";
import { type PrivateOrigins, servePrivateOrigins } from "./private_origins.ts";

interface AppWindowOptions extends PageSetup {
  address: string;
  origins: PrivateOrigins;
  pageScript: string;
  answer(method: string, args: unknown[]): unknown;
  /** The player sees the page, which has run its scripts: at first, and again after every reload. */
  onLoaded(): void;
  onPageError(text: string): void;
}

export interface AppWindow extends PageChannel {
  readonly placement: TrackedPlacement;
  readonly displays: readonly Display[];
  /** Runs a statement in the page; what it gives is not told. */
  run(statement: string): Promise<void>;
  /** Whether the page would have the user asked before it closes. */
  asksBeforeClosing(): Promise<boolean>;
  /** As the window's own button does. */
  close(): Promise<void>;
  focus(): Promise<void>;
}

/** A page that crashes again so soon is left alone, so that it can't keep the machine busy. */
const CRASH_AGAIN_MS = 10_000;
const CRASH_PAUSE_MS = 1000;

/** Brings the page into the browser's first window. */
export async function openAppWindow(browser: Browser, options: AppWindowOptions): Promise<AppWindow> {
  const { id, session } = await browser.firstPage;
  const { address, origins, onPageError, ...channelOptions } = options;

  session.on("Runtime.exceptionThrown", ({ exceptionDetails: { text, exception, url, lineNumber } }) =>
    onPageError(exception?.description ?? `${text} (${url ?? "page"}:${lineNumber + 1})`),
  );

  let placement: TrackedPlacement | undefined;
  const channel = openPageChannel(session, {
    ...channelOptions,
    frameId: id,
    onPlacement: (report) => placement?.report(report),
  });
  // The pipe keeps their order, so the page is sent for at once; it is handed over when its way to the host stands.
  const sentFor = Promise.all([
    // For the whole browser: sandboxed frames have processes of their own, and fetch by themselves.
    servePrivateOrigins(browser.devtools, origins, channel),
    session.send("Page.navigate", { url: address }),
  ]);
  const [displays, tracked, { notify }] = await Promise.all([
    readDisplays(session),
    trackPlacement(session),
    channel,
    sentFor,
  ]);
  placement = tracked;

  browser.devtools.on("Target.detachedFromTarget", ({ targetId }) => {
    if (!targetId || targetId === id) tracked.closed();
  });
  browser.exited.then(() => tracked.closed());

  let lastCrash = Number.NEGATIVE_INFINITY;
  session.on("Inspector.targetCrashed", async () => {
    const soon = performance.now() - lastCrash < CRASH_AGAIN_MS;
    lastCrash = performance.now();
    if (soon) return;
    await delay(CRASH_PAUSE_MS);
    session.send("Page.reload").catch(() => {});
  });

  return {
    placement: tracked,
    displays,
    notify,
    async run(statement) {
      // A result would stay in the page's memory for us.
      await session.send("Runtime.evaluate", { expression: `{${statement}};undefined` });
    },
    async asksBeforeClosing() {
      const expression = `!dispatchEvent(new Event("beforeunload", { cancelable: true }))`;
      return (await session.send("Runtime.evaluate", { expression })).result.value === true;
    },
    close: () => session.send("Page.close"),
    async focus() {
      if (tracked.mode() === "minimized") await tracked.setMode("normal");
      await session.send("Page.bringToFront");
    },
  };
}

/** The displays as the browser sees them, in the pixels in which it places windows; empty if it can't tell. */
async function readDisplays(page: DevtoolsSession): Promise<Display[]> {
  try {
    const { screenInfos } = await page.send("Emulation.getScreenInfos");
    return screenInfos.map((screen) => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      },
      primary: screen.isPrimary,
      pixelRatio: screen.devicePixelRatio,
    }));
  } catch {
    return [];
  }
}
