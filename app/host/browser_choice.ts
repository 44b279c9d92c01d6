import { access, constants, mkdir } from "node:fs/promises";
import { join } from "node:path";
import { claimFolder } from "../desktop/system/claim_folder.ts";
import { findBrowser } from "../desktop/system/find_browser.ts";
import { messageOf } from "../shared/errors.ts";
import { log } from "./log.ts";
import type { BrowserChoice } from "./main_window.ts";

type Environment = Readonly<Record<string, string | undefined>>;

/** A window without a screen still does everything else, which is what tests and servers want. */
export function wantsHeadless(packaged: boolean, platform: NodeJS.Platform, env: Environment): boolean {
  if (!packaged && env.ZORV_HEADLESS === "1") return true;
  return platform === "linux" && !env.DISPLAY && !env.WAYLAND_DISPLAY;
}

/** A port that any program on the machine could use is for developers alone. */
export function devtoolsPort(packaged: boolean, env: Environment): number | undefined {
  const port = Number(env.ZORV_DEVTOOLS_PORT || Number.NaN);
  return !packaged && Number.isInteger(port) && port >= 0 && port < 65536 ? port : undefined;
}

/** In a folder that can't be written the browser would end, and say nothing of the reason. */
async function ensureWritable(folder: string): Promise<void> {
  try {
    await mkdir(folder, { recursive: true });
    await access(folder, constants.W_OK);
  } catch (error) {
    throw new Error(
      `Nothing can be written in ${folder}, where your settings are kept. Make sure that this folder and those around it belong to you, and that the disk is neither full nor read-only; then start again. (${messageOf(error)})`,
    );
  }
}

/**
 * A folder for the browser's data, which no two browsers may share. A package runs once: a second launch gets
 * none, and `onOtherLaunch` runs in the first. Runs from source stand side by side.
 */
async function claimDataFolder(
  profile: string,
  packaged: boolean,
  onOtherLaunch: () => void,
): Promise<string | undefined> {
  for (let number = 1; ; number++) {
    const folder = join(profile, number === 1 ? "browser" : `browser-${number}`);
    await ensureWritable(folder);
    const claim = await claimFolder(folder, packaged ? onOtherLaunch : () => {});
    if (claim.owned) {
      // A claim that was not given back makes the next start look whether its owner still lives.
      process.once("exit", claim.release);
      return folder;
    }
    if (packaged) return undefined;
  }
}

/** The browser to open the window with; undefined when another launch has it open already. */
export async function chooseBrowser(
  profile: string,
  packaged: boolean,
  onOtherLaunch: () => void,
): Promise<BrowserChoice | undefined> {
  const executable = findBrowser();
  const dataFolder = await claimDataFolder(profile, packaged, onOtherLaunch);
  if (!dataFolder) return undefined;
  const headless = wantsHeadless(packaged, process.platform, process.env);
  if (headless) log("The window runs without a screen.");
  return { executable, dataFolder, headless, devtoolsPort: devtoolsPort(packaged, process.env) };
}
