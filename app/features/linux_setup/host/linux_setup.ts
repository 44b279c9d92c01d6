/** On Linux, the one file that a user downloads is both: the application, and what installs it. */

import { realpath } from "node:fs/promises";
import { type Machine, thisMachine } from "../../../desktop/system/machine.ts";
import { readReceipt } from "./install_receipt.ts";

const SETUP = "--setup";
/** They run without a window. */
const WITHOUT_SETUP = ["--smoke", "--install-sdkmods-and-exit"];

/** Whether this start is for the set-up, and not for the application. */
export async function shouldRunSetup(
  args: readonly string[] = process.argv.slice(2),
  { platform, env, home }: Omit<Machine, "isProgram"> = thisMachine(),
): Promise<boolean> {
  if (platform !== "linux" || args.some((arg) => WITHOUT_SETUP.includes(arg))) return false;
  if (args.includes(SETUP)) return true;
  if (!env.APPIMAGE) return false;
  try {
    const receipt = await readReceipt(home);
    return !receipt || (await realpath(receipt.appPath)) !== (await realpath(env.APPIMAGE));
  } catch {
    return true;
  }
}
