import { access, constants, mkdir, readlink, rm } from "node:fs/promises";
import { hostname } from "node:os";
import { join } from "node:path";
import { claimFolder } from "../../desktop/system/claim_folder.ts";
import { findBrowser } from "../../desktop/system/find_browser.ts";
import { messageOf } from "../../shared/errors.ts";
import { log } from "../log.ts";

export interface BrowserChoice {
  executable: string;
  /** The browser's own data, of which each running browser needs its own. */
  dataFolder: string;
  headless: boolean;
  devtoolsPort: number | undefined;
}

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
 * A browser that crashed leaves its lock behind. The next one takes that over, but never from another computer: it would
 * not start again where this one has a new name by now, nor in a folder that was copied while it was in use.
 */
async function removeForeignLock(folder: string): Promise<void> {
  const lock = join(folder, "SingletonLock");
  // It is a link, to the name of the computer and the number of the process.
  const owner = await readlink(lock).catch(() => "");
  if (owner && owner.replace(/-\d+$/, "") !== hostname()) await rm(lock, { force: true });
}

/** Whether this process may keep a browser's data in the folder, which no two browsers may share. */
async function claimDataFolder(folder: string, onOtherLaunch: () => void): Promise<boolean> {
  await ensureWritable(folder);
  const claim = await claimFolder(folder, onOtherLaunch);
  // A claim that was not given back makes the next start look whether its owner still lives.
  if (claim.owned) {
    process.once("exit", claim.release);
    await removeForeignLock(folder);
  }
  return claim.owned;
}

/** A data folder for one more browser: this one, or one beside it for each application that runs. */
export async function ownDataFolder(path: string): Promise<string> {
  for (let number = 1; ; number++) {
    const folder = number === 1 ? path : `${path}-${number}`;
    if (await claimDataFolder(folder, () => {})) return folder;
  }
}

/**
 * The browser to open the window with. A package runs once: a second launch gets none, and `onOtherLaunch` runs in
 * the first. Runs from source stand side by side.
 */
export async function chooseBrowser(
  profile: string,
  packaged: boolean,
  onOtherLaunch: () => void,
): Promise<BrowserChoice | undefined> {
  const executable = findBrowser();
  const usual = join(profile, "browser");
  if (packaged && !(await claimDataFolder(usual, onOtherLaunch))) return undefined;
  const dataFolder = packaged ? usual : await ownDataFolder(usual);
  const headless = wantsHeadless(packaged, process.platform, process.env);
  if (headless) log("The window runs without a screen.");
  return { executable, dataFolder, headless, devtoolsPort: devtoolsPort(packaged, process.env) };
}
