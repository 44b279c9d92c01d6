import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startBrowser } from "../desktop/browser.ts";
import { findBrowser } from "../desktop/system/find_browser.ts";
import { DEFAULT_BRIDGE } from "../shared/bridge.ts";
import { messageOf } from "../shared/errors.ts";
import type { CommandLineMode } from "./command_line.ts";
import { log } from "./log.ts";

export interface ModeSurroundings {
  appVersion: string;
  packaged: boolean;
  /** Whether this build can update itself, as far as it should. */
  probeUpdater(): { ok: boolean };
  /** Keeps the choice that the command line makes. */
  allowFailureReports(): Promise<unknown>;
}

const print = (value: unknown, indent?: number) =>
  process.stdout.write(`${JSON.stringify(value, null, indent)}\n`);

/** The version of the browser that will hold the windows, told by the browser itself. */
async function browserVersion(): Promise<string> {
  const executable = findBrowser();
  const dataFolder = await mkdtemp(join(tmpdir(), "zorv-smoke-"));
  const browser = startBrowser(executable, {
    dataFolder,
    windowClass: "brassfern",
    firstPage: "data:,",
    bounds: {},
    headless: true,
    devtoolsPort: undefined,
  });
  try {
    await browser.firstPage;
    return await browser.version();
  } finally {
    await browser.close();
    await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Each does its one thing in place of opening the window, and gives the process's exit code. */
export const commandLineModes: Record<CommandLineMode, (around: ModeSurroundings) => Promise<number>> = {
  async smoke({ appVersion, packaged, probeUpdater }) {
    const updater = probeUpdater();
    const browser = await browserVersion();
    print({ ok: updater.ok, appVersion, packaged, browser, bridge: DEFAULT_BRIDGE, updater });
    return updater.ok ? 0 : 2;
  },
  async install() {
    print({ ok: false, message: "This version can't install the game-side mods yet." }, 2);
    return 2;
  },
  async reporting({ allowFailureReports }) {
    try {
      await allowFailureReports();
      return 0;
    } catch (error) {
      log(`Could not save optional reporting choice: ${messageOf(error)}`, "[ZORV]");
      return 2;
    }
  },
};
