import { posix, win32 } from "node:path";
import { findCommand } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

const SETTING = "ZORV_BROWSER";

const LINUX_COMMANDS = [
  "chromium",
  "chromium-browser",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge-stable",
  "microsoft-edge",
];
const WINDOWS_PROGRAMS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];
const WINDOWS_FOLDERS = ["ProgramFiles", "ProgramFiles(x86)", "LOCALAPPDATA"];
const MAC_APPLICATIONS = ["Google Chrome", "Chromium", "Microsoft Edge"];

/** The browser that shows our window; without one, the error tells the player what to do. */
export function findBrowser(machine: Machine = thisMachine()): string {
  const choice = machine.env[SETTING];
  if (choice) {
    const chosen = /[/\\]/.test(choice) ? choice : findCommand(choice, machine);
    if (chosen && machine.isProgram(chosen)) return chosen;
    throw new Error(
      `${SETTING} names no program that can be started: ${choice}. Set it to the path of Google Chrome, Chromium or Microsoft Edge, or remove it.`,
    );
  }
  const found = usualBrowsers(machine).find(machine.isProgram);
  if (found) return found;
  const kind = machine.platform === "linux" ? " (neither as a snap nor as a flatpak)" : "";
  throw new Error(
    `There is no browser to show the window with. Install Google Chrome, Chromium or Microsoft Edge${kind}, or set ${SETTING} to the path of one.`,
  );
}

function usualBrowsers(machine: Machine): string[] {
  const { platform, env, home } = machine;
  switch (platform) {
    case "win32":
      return WINDOWS_PROGRAMS.flatMap((program) =>
        WINDOWS_FOLDERS.flatMap((name) => (env[name] ? win32.join(env[name], program) : [])),
      );
    case "darwin":
      return MAC_APPLICATIONS.flatMap((name) =>
        ["/", home].map((root) => posix.join(root, `Applications/${name}.app/Contents/MacOS/${name}`)),
      );
    default:
      return LINUX_COMMANDS.flatMap((name) => findCommand(name, machine) ?? []).filter(
        (path) => !startsSnap(path, machine),
      );
  }
}

/** A snap may enter no hidden folder, our profile's included. Ubuntu's "chromium-browser" starts one, too. */
const startsSnap = (path: string, { isProgram }: Machine): boolean =>
  path.startsWith("/snap/") || (path.endsWith("/chromium-browser") && isProgram("/snap/bin/chromium"));
