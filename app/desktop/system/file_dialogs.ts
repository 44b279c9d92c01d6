import { execFile } from "node:child_process";
import { posix } from "node:path";
import { promisify } from "node:util";
import {
  type Command,
  endInput,
  findCommand,
  POWERSHELL_OWNER,
  POWERSHELL_REPLY,
  powershell,
} from "./commands.ts";
import { keepAbove } from "./keep_above.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { readablePaths } from "./readable_paths.ts";

interface FileType {
  name: string;
  /** Without their dots; "*" stands for every file. */
  extensions: string[];
}

export interface FileDialog {
  /** "save" asks before it takes a file that is there already. */
  ask: "save" | "open" | "folder";
  title: string;
  /** Where it starts; the system chooses when it is missing or has gone. */
  folder?: string | undefined;
  /** The file name that "save" suggests. */
  name?: string;
  types?: FileType[];
}

/** Lets the user choose a path in the system's own dialog; undefined when the user cancels. */
export async function choosePath(
  dialog: FileDialog,
  machine: Machine = thisMachine(),
): Promise<string | undefined> {
  const { file, args, env, cancelCode } = dialogProgram(dialog, machine);
  const running = promisify(execFile)(file, args, {
    cwd: machine.home,
    env: { ...machine.env, ...readablePaths(machine), ...env },
    maxBuffer: Number.POSITIVE_INFINITY,
    windowsHide: true,
  });
  endInput(running.child);
  keepAbove(running.child.pid, machine).catch(() => {});
  // Nobody would hear the answer to a dialog that outlives us.
  const endWithUs = () => running.child.kill();
  process.once("exit", endWithUs);
  try {
    const { stdout } = await running;
    return stdout.replace(/\n$/, "") || undefined;
  } catch (error) {
    const { code, stderr = "", message } = error as Error & { code?: unknown; stderr?: string };
    // Without a display, zenity ends as if the user had cancelled.
    if (code === cancelCode && !/open display/i.test(stderr)) return undefined;
    throw new Error(`The file dialog could not be shown: ${stderr.trim().split("\n")[0] || message}`);
  } finally {
    process.off("exit", endWithUs);
  }
}

interface DialogProgram extends Command {
  /** The exit code of a cancelled dialog, where that is no success with an empty answer. */
  cancelCode?: number;
}

/** The texts travel as arguments or in the environment: nothing in them can become a command. */
export function dialogProgram(dialog: FileDialog, machine: Machine): DialogProgram {
  const { ask, title, folder = "", name = "", types = [] } = dialog;
  switch (machine.platform) {
    case "win32":
      return {
        ...powershell(WINDOWS_DIALOGS[ask], machine),
        env: {
          ZORV_DIALOG_TITLE: title,
          ZORV_DIALOG_FOLDER: folder,
          ZORV_DIALOG_NAME: name,
          ZORV_DIALOG_TYPES: types
            .map((type) => `${type.name}|${type.extensions.map((extension) => `*.${extension}`).join(";")}`)
            .join("|"),
        },
      };
    case "darwin":
      return { file: "/usr/bin/osascript", args: ["-e", MAC_DIALOGS, ask, title, folder, name] };
    default: {
      const start = posix.join(folder || machine.home, name || "/");
      const more = { env: ON_X11, cancelCode: 1 };
      const zenity = findCommand("zenity", machine);
      if (zenity) return { file: zenity, args: zenityArguments(ask, title, start, types), ...more };
      const kdialog = findCommand("kdialog", machine);
      if (kdialog) return { file: kdialog, args: kdialogArguments(ask, title, start, types), ...more };
      throw new Error("Choosing a file needs zenity or kdialog. Install one of them and try again.");
    }
  }
}

/** Where the browser's window is, if there is an X server: a native Wayland window could not be kept above it. */
const ON_X11 = { GDK_BACKEND: "x11,*", QT_QPA_PLATFORM: "xcb;wayland" };

type LinuxArguments = (ask: FileDialog["ask"], title: string, start: string, types: FileType[]) => string[];

const pattern = (extension: string): string => (extension === "*" ? "*" : `*.${extension}`);

const ZENITY_MODES = { save: ["--save", "--confirm-overwrite"], open: [], folder: ["--directory"] };

const zenityArguments: LinuxArguments = (ask, title, start, types) => [
  "--file-selection",
  ...ZENITY_MODES[ask],
  `--title=${title}`,
  `--filename=${start}`,
  ...types.map(({ name, extensions }) => {
    // It would not show "PROFILE.SAV" for "sav".
    const anyCase = extensions.flatMap((extension) => [extension, extension.toUpperCase()]);
    return `--file-filter=${name} | ${[...new Set(anyCase)].map(pattern).join(" ")}`;
  }),
];

const KDIALOG_MODES = {
  save: "--getsavefilename",
  open: "--getopenfilename",
  folder: "--getexistingdirectory",
};

const kdialogArguments: LinuxArguments = (ask, title, start, types) => [
  "--title",
  title,
  KDIALOG_MODES[ask],
  start,
  types.map(({ name, extensions }) => `${name} (${extensions.map(pattern).join(" ")})`).join("\n"),
];

const windowsDialog = (type: string, prepare: string, answer: string): string => `${POWERSHELL_REPLY}
${POWERSHELL_OWNER}
$dialog = New-Object System.Windows.Forms.${type}
${prepare}
if ($dialog.ShowDialog($owner) -eq 'OK') { Reply $dialog.${answer} }`;

const PREPARE_FILE = `$dialog.Title = $env:ZORV_DIALOG_TITLE
$dialog.InitialDirectory = $env:ZORV_DIALOG_FOLDER
$dialog.FileName = $env:ZORV_DIALOG_NAME
$dialog.Filter = $env:ZORV_DIALOG_TYPES`;

const PREPARE_FOLDER = `$dialog.Description = $env:ZORV_DIALOG_TITLE
$dialog.SelectedPath = $env:ZORV_DIALOG_FOLDER`;

const WINDOWS_DIALOGS = {
  save: windowsDialog("SaveFileDialog", PREPARE_FILE, "FileName"),
  open: windowsDialog("OpenFileDialog", PREPARE_FILE, "FileName"),
  folder: windowsDialog("FolderBrowserDialog", PREPARE_FOLDER, "SelectedPath"),
};

/** It shows files of every type: macOS does not know types by their extensions. */
const MAC_DIALOGS = `on run {ask, dialogTitle, startFolder, suggestedName}
  try
    set startPlace to (POSIX file startFolder) as alias
  on error
    set startPlace to path to documents folder
  end try
  activate
  try
    if ask is "save" then
      set chosen to choose file name with prompt dialogTitle default name suggestedName default location startPlace
    else if ask is "open" then
      set chosen to choose file with prompt dialogTitle default location startPlace
    else
      set chosen to choose folder with prompt dialogTitle default location startPlace
    end if
  on error number -128
    return ""
  end try
  return POSIX path of chosen
end run`;
