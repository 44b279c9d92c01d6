import { join } from "node:path";
import { type Browser, startBrowser } from "../../../desktop/browser.ts";
import { openSiteWindow, type SiteWindow } from "../../../desktop/site_window.ts";
import { findBrowser } from "../../../desktop/system/find_browser.ts";
import { ownDataFolder } from "../../../host/launch/browser_choice.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { HostResult } from "../../../shared/page_api.ts";

const FIRST_PAGE = `data:text/html;charset=utf-8,${encodeURIComponent(
  "<!doctype html><title>Brassfern — Developer Portal</title>",
)}`;

/** The library's own site, in a browser that shares nothing with ours. It keeps the user signed in. */
export function createDeveloperPortal(
  profile: string,
  headless: boolean,
  onBrowser: (browser: Browser) => void,
) {
  const inTurn = createJobQueue(1);
  const dataFolder = madeOnce(() => ownDataFolder(join(profile, "developer-portal")));
  let browser: Browser | undefined;
  let window: SiteWindow | undefined;

  async function open(origin: string): Promise<HostResult> {
    const isShown = await window?.focus().then(
      () => true,
      () => false,
    );
    if (isShown) return { ok: true };
    // It may still be ending.
    await browser?.close();
    window = undefined;

    browser = startBrowser(findBrowser(), {
      dataFolder: await dataFolder(),
      windowClass: "brassfern-portal",
      firstPage: FIRST_PAGE,
      bounds: { width: 1150, height: 850 },
      headless,
      devtoolsPort: undefined,
    });
    onBrowser(browser);
    const site = await openSiteWindow(browser, origin);
    if (await site.load("/portal").catch(() => false)) {
      window = site;
      return { ok: true };
    }
    await browser.close();
    return { ok: false, message: "Developer portal is not online yet. Please try again later." };
  }

  return {
    /** Shows the portal of the library at this origin. */
    open: (origin: string) => inTurn(() => open(origin)),
    close: async () => browser?.close(),
  };
}
