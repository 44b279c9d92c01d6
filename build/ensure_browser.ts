import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { messageOf } from "../app/shared/errors.ts";
import { installPackages } from "./debian_packages.ts";

/** The application's window is the machine's own browser; where we may, a missing one is installed. */
export function ensureBrowser(): void {
  try {
    findBrowser();
  } catch (error) {
    if (process.env.ZORV_BROWSER) throw error;
    installPackages(messageOf(error), "chromium");
    findBrowser();
  }
}
