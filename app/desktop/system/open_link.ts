import { spawn } from "node:child_process";
import { messageOf } from "../../shared/errors.ts";
import { type Command, findCommand, windowsProgram } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

/**
 * On some Linux desktops the opener stays for as long as the browser that it started. One that fails does so
 * sooner than this.
 */
const ACCEPTED_MS = 2000;

/** What was set for us, or by the tools that started us, and would change what a browser does. */
const OUR_VARIABLES = /^(ZORV_|NODE_|npm_|BREAKPAD_|INIT_CWD$)/i;

/** Opens a web address in the user's default browser; settles once the system has taken it. */
export async function openLink(
  address: string,
  machine: Machine = thisMachine(),
  acceptedMs?: number,
): Promise<void> {
  try {
    await handOver(linkOpener(address, machine), machine, acceptedMs);
  } catch (error) {
    throw new Error(
      `The link could not be opened: ${messageOf(error)}. Choose a default browser in your system's settings, or open ${address} yourself.`,
    );
  }
}

/** Shows a folder in the user's file manager; settles once the system has taken it. */
export const openFolder = (path: string, machine?: Machine): Promise<void> =>
  openPath("folder", path, machine);

/** Shows a file in the program that the user has for its kind. */
export const openFile = (path: string, machine?: Machine): Promise<void> => openPath("file", path, machine);

async function openPath(what: string, path: string, machine: Machine = thisMachine()): Promise<void> {
  try {
    await handOver(pathOpener(path, machine), machine);
  } catch (error) {
    throw new Error(`The ${what} could not be opened: ${messageOf(error)}. You find it at ${path}.`);
  }
}

interface Opener extends Command {
  /** Its exit code says nothing. */
  anyCode?: true;
}

export function pathOpener(path: string, machine: Machine): Opener {
  // Only Windows has a program of its own for web addresses.
  if (machine.platform !== "win32") return linkOpener(path, machine);
  // It ends with 1 even when it has opened the path.
  return { file: windowsProgram("explorer.exe", machine), args: [path], anyCode: true };
}

/** No shell takes part: nothing in the address can become a command. */
export function linkOpener(address: string, machine: Machine): Opener {
  switch (machine.platform) {
    case "win32":
      return {
        file: windowsProgram("System32\\rundll32.exe", machine),
        args: ["url.dll,FileProtocolHandler", address],
        anyCode: true,
      };
    case "darwin":
      return { file: "/usr/bin/open", args: [address] };
    default: {
      const xdgOpen = findCommand("xdg-open", machine);
      if (xdgOpen) return { file: xdgOpen, args: [address] };
      const gio = findCommand("gio", machine);
      if (gio) return { file: gio, args: ["open", address] };
      throw new Error("neither xdg-open nor gio is installed");
    }
  }
}

function handOver(
  { file, args, anyCode }: Opener,
  { env, home }: Machine,
  acceptedMs = ACCEPTED_MS,
): Promise<void> {
  return new Promise((resolve, reject) => {
    // The browser may live longer than we do: it gets no pipe, folder or process group of ours.
    const opener = spawn(file, args, {
      stdio: "ignore",
      detached: true,
      cwd: home,
      env: Object.fromEntries(Object.entries(env).filter(([name]) => !OUR_VARIABLES.test(name))),
    });
    opener.unref();
    const accepted = setTimeout(resolve, acceptedMs);
    opener.once("error", reject);
    opener.once("exit", (code, signal) => {
      clearTimeout(accepted);
      if (code === 0 || anyCode) resolve();
      else reject(new Error(`${file} ended with ${signal ?? `exit code ${code}`}`));
    });
  });
}
