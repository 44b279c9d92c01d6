import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startBrowser } from "../desktop/browser.ts";
import { findBrowser } from "../desktop/system/find_browser.ts";
import { autoUpdaterGate, type SelfUpdate } from "../features/updates/host/index.ts";
import { DEFAULT_BRIDGE } from "../shared/bridge.ts";
import type { CommandLineMode } from "./command_line.ts";

export interface ModeSurroundings {
  appVersion: string;
  packaged: boolean;
  platform: NodeJS.Platform;
  selfUpdate: SelfUpdate;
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

function probeUpdater({ packaged, platform, selfUpdate }: ModeSurroundings) {
  const gate = autoUpdaterGate(packaged);
  if (!gate.enabled) return { ok: true, packaged, enabled: false, message: gate.message };
  const enabled = selfUpdate.configureAutoUpdater();
  const { message, error } = selfUpdate.latestUpdateState();
  return { ok: enabled || platform === "linux", packaged, enabled, message, error };
}

/** Each does its one thing in place of opening the window, and gives the process's exit code. */
export const commandLineModes: Record<CommandLineMode, (around: ModeSurroundings) => Promise<number>> = {
  async smoke(around) {
    const updater = probeUpdater(around);
    const { appVersion, packaged } = around;
    const browser = await browserVersion();
    print({ ok: updater.ok, appVersion, packaged, browser, bridge: DEFAULT_BRIDGE, updater });
    return updater.ok ? 0 : 2;
  },
  async install() {
    print({ ok: false, message: "This version can't install the game-side mods yet." }, 2);
    return 2;
  },
  async reporting() {
    process.stderr.write(
      "[ZORV] Could not save optional reporting choice: this version has no failure reporting yet.\n",
    );
    return 2;
  },
};
