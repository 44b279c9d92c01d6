import type { Browser } from "./browser.ts";

export interface SiteWindow {
  /** Whether the page came. */
  load(path: string): Promise<boolean>;
  focus(): Promise<void>;
}

/**
 * Makes the browser's first window one for a single web site, which gets nothing but itself: no way to the host, no
 * permission, no other site, no further window.
 */
export async function openSiteWindow(browser: Browser, origin: string): Promise<SiteWindow> {
  const { devtools } = browser;
  const { id, session } = await browser.firstPage;

  devtools.on("Target.attachedToTarget", ({ sessionId, targetInfo: { targetId } }) => {
    if (targetId === id) return;
    const further = devtools.attached(sessionId);
    const steps = [
      // It waits for us, and from now on for each of its requests as well.
      further.send("Fetch.enable", {}),
      // One that still waits can't be closed.
      further.send("Runtime.runIfWaitingForDebugger"),
      devtools.send("Target.closeTarget", { targetId }),
    ];
    for (const step of steps) step.catch(() => {});
  });
  devtools.on("Target.detachedFromTarget", ({ targetId }) => {
    // Some systems keep a browser without windows.
    if (targetId === id) void browser.close();
  });
  session.on("Fetch.requestPaused", ({ requestId, request, frameId }) => {
    const leaves = frameId === id && new URL(request.url).origin !== origin;
    const answer = leaves
      ? session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" })
      : session.send("Fetch.continueRequest", { requestId });
    answer.catch(() => {});
  });
  await Promise.all([
    devtools.send("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: "page" }],
    }),
    devtools.send("Browser.grantPermissions", { permissions: [] }),
    session.send("Fetch.enable", { patterns: [{ resourceType: "Document" }] }),
  ]);

  return {
    async load(path) {
      const { errorText } = await session.send("Page.navigate", { url: `${origin}${path}` });
      if (errorText) return false;
      const expression = 'performance.getEntriesByType("navigation")[0].responseStatus < 400';
      const { result } = await session.send("Runtime.evaluate", { expression });
      return result.value === true;
    },
    async focus() {
      const { windowId, bounds } = await session.send("Browser.getWindowForTarget");
      if (bounds.windowState === "minimized") {
        await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
      }
      await session.send("Page.bringToFront");
    },
  };
}
