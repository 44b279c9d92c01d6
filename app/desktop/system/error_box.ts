import { spawn } from "node:child_process";
import { once } from "node:events";
import { type Command, findCommand, POWERSHELL_OWNER, powershell } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { readablePaths } from "./readable_paths.ts";

/**
 * Tells the user of an error that comes before there is a window; settles when the user has closed the box. On Linux the
 * box stands by itself: what has installed an update takes back a version that ends at once, however long he reads.
 */
export async function showErrorBox(
  title: string,
  message: string,
  machine: Machine = thisMachine(),
): Promise<void> {
  console.error(`${title}: ${message}`);
  try {
    const box = errorBox(title, message, machine);
    if (!box) return;
    const env = { ...machine.env, ...readablePaths(machine), ...box.env };
    const detached = machine.platform === "linux";
    const shown = spawn(box.file, box.args, { stdio: "ignore", env, windowsHide: true, detached });
    await once(shown, detached ? "spawn" : "exit");
  } catch {
    // Standard error has the text.
  }
}

type Box = (title: string, message: string) => string[];

const LINUX_BOXES: Record<string, Box> = {
  zenity: (title, message) => ["--error", "--no-markup", `--title=${title}`, `--text=${message}`],
  kdialog: (title, message) => ["--title", title, "--error", message],
  // It cuts long lines off.
  xmessage: (title, message) => [
    "-center",
    "-title",
    title,
    message.replace(/(.{1,80})(?:\s+|$)/g, "$1\n").trimEnd(),
  ],
};

const WINDOWS_BOX = `${POWERSHELL_OWNER}
[System.Windows.Forms.MessageBox]::Show($owner, $env:ZORV_DIALOG_MESSAGE, $env:ZORV_DIALOG_TITLE, 'OK', 'Error')`;

const MAC_BOX = [
  "on run argv",
  "display alert (item 1 of argv) message (item 2 of argv) as critical",
  "end run",
];

/** The texts travel as arguments or in the environment: nothing in them can become a command. */
export function errorBox(title: string, message: string, machine: Machine): Command | undefined {
  switch (machine.platform) {
    case "win32":
      return {
        ...powershell(WINDOWS_BOX, machine),
        env: { ZORV_DIALOG_TITLE: title, ZORV_DIALOG_MESSAGE: message },
      };
    case "darwin":
      return {
        file: "/usr/bin/osascript",
        args: [...MAC_BOX.flatMap((line) => ["-e", line]), title, message],
      };
    default:
      for (const [name, box] of Object.entries(LINUX_BOXES)) {
        const file = findCommand(name, machine);
        if (file) return { file, args: box(title, message) };
      }
      return undefined;
  }
}
