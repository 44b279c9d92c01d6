import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { messageOf } from "../app/shared/errors.ts";

const isDebian = existsSync("/usr/bin/apt-get");
const INSTALL = "apt-get update && apt-get install -y --no-install-recommends chromium";

/** The application's window is the machine's own browser; where we may, a missing one is installed. */
export function ensureBrowser(): void {
  try {
    findBrowser();
    return;
  } catch (error) {
    if (!isDebian || process.getuid?.() !== 0 || process.env.ZORV_BROWSER) {
      const advice = isDebian ? `\nOn this machine: sudo sh -c "${INSTALL}"` : "";
      throw new Error(`${messageOf(error)}${advice}`);
    }
  }
  process.stderr.write("Installing the browser…\n");
  const { status } = spawnSync("sh", ["-c", INSTALL], {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
  if (status !== 0) throw new Error(`The browser could not be installed with: ${INSTALL}`);
  findBrowser();
}
