import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startBrowser } from "../../../desktop/browser.ts";
import { findBrowser } from "../../../desktop/system/find_browser.ts";
import { printJson } from "../../../host/log.ts";
import { DEFAULT_BRIDGE } from "../../../shared/bridge.ts";

interface Build {
  appVersion: string;
  packaged: boolean;
  /** Whether this build can update itself, as far as it should. */
  updater: { ok: boolean };
}

/** Says what this build is, and whether it is sound. */
export async function smokeRun({ updater, ...build }: Build): Promise<number> {
  const browser = await browserVersion();
  printJson({ ok: updater.ok, ...build, browser, bridge: DEFAULT_BRIDGE, updater });
  return updater.ok ? 0 : 2;
}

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
