import { join } from "node:path";
import { type Browser, startBrowser } from "../../desktop/browser.ts";
import { type BrowserChoice, chooseBrowser } from "../launch/browser_choice.ts";
import type { Launch } from "../launch/launch.ts";
import { DEFAULT_WINDOW_BOUNDS, readSavedWindow, type SavedWindow, windowStateFile } from "./window_state.ts";

export const APP_ORIGIN = "https://app.zorv.localhost";
/** What the window shows. */
export const PAGE = "renderer.html";

/** A window of the browser that is not ours yet. */
export interface BegunWindow {
  executable: string;
  browser: Browser;
  /** Of the page that it is for. */
  address: string;
  /** Where the user left it. */
  saved: SavedWindow;
  /** Counted from the start of this process. */
  startedAt: number;
  /** Begins another one in its place. */
  again(): Promise<BegunWindow>;
}

/** The application's one window, which no other launch has. */
export interface OwnWindow {
  /** Already opening, unless nobody needs to see it yet. */
  begun: BegunWindow | undefined;
  /** Opens it later, or once more. */
  begin(): Promise<BegunWindow>;
  /** Runs when the user starts the application once more. */
  onOtherLaunch?(): unknown;
}

/** Opens the window where the user left it; undefined when another launch has it. */
export async function beginWindow(launch: Launch): Promise<OwnWindow | undefined> {
  let own: OwnWindow | undefined;
  const choice = await chooseBrowser(launch.profile, launch.packaged, () => own?.onOtherLaunch?.());
  if (!choice) return undefined;
  const begin = () => beginIn(choice, launch);
  own = { begin, begun: launch.commandLine.inBackground ? undefined : await begin() };
  return own;
}

export async function beginIn(
  browserChoice: BrowserChoice,
  launch: Pick<Launch, "profile" | "commandLine">,
): Promise<BegunWindow> {
  const { executable, ...choice } = browserChoice;
  const { profile, commandLine } = launch;
  const saved = await readSavedWindow(join(profile, windowStateFile.fileName));
  const query = commandLine.missionsReview ? "?missionsReview=1&nosplash=1" : "";
  const address = `${APP_ORIGIN}/${PAGE}${query}`;
  const { width, height } = DEFAULT_WINDOW_BOUNDS;
  const startedAt = performance.now();
  const browser = startBrowser(executable, {
    ...choice,
    windowClass: "brassfern",
    // It can only load once the window is ours, and then it is sent for anew. But the browser has by then already
    // begun the process that this site's pages run in; after any other first page, it would start a second one.
    firstPage: address,
    bounds: { width, height, ...saved },
  });
  const again = () => beginIn(browserChoice, launch);
  return { executable, browser, address, saved, startedAt, again };
}
