import { type ChildProcess, execFile } from "node:child_process";
import { posix, win32 } from "node:path";
import { promisify } from "node:util";
import type { Machine } from "./machine.ts";

/** The program that a command name stands for. */
export function findCommand(name: string, { platform, env, isProgram }: Machine): string | undefined {
  const windows = platform === "win32";
  const { delimiter, isAbsolute, join } = windows ? win32 : posix;
  const file = windows && !name.toLowerCase().endsWith(".exe") ? `${name}.exe` : name;
  return (
    (env.PATH ?? "")
      .split(delimiter)
      // A relative folder depends on where we were started, which may be a folder full of downloads.
      .filter((folder) => isAbsolute(folder))
      .map((folder) => join(folder, file))
      .find(isProgram)
  );
}

/** A program to start, with what it is given. */
export interface Command {
  file: string;
  args: string[];
  env?: Record<string, string>;
}

/** The full path of a program that belongs to Windows. */
export const windowsProgram = (name: string, { env }: Pick<Machine, "env">): string =>
  win32.join(env.SystemRoot ?? "C:\\Windows", name);

/** PowerShell compiles what it is to call, which takes a slow machine some seconds. */
const POWERSHELL_LIMIT_MS = 15_000;

/** Runs a script that shows nothing, and gives its reply. */
export async function askPowershell(script: string, machine: Pick<Machine, "env">): Promise<string> {
  const { file, args } = powershell(script, machine);
  const running = promisify(execFile)(file, args, {
    env: machine.env,
    windowsHide: true,
    timeout: POWERSHELL_LIMIT_MS,
  });
  endInput(running.child);
  return (await running).stdout;
}

/** PowerShell goes on after its script until nothing more can come to it. */
export function endInput({ stdin }: ChildProcess): void {
  // A program that could not be started has none, or a broken one.
  stdin?.on("error", () => {}).end();
}

export function powershell(script: string, machine: Pick<Machine, "env">): Command {
  return {
    file: windowsProgram("System32\\WindowsPowerShell\\v1.0\\powershell.exe", machine),
    // Encoded, the script passes the command line without a quote that could be misread.
    args: [
      "-NoProfile",
      "-NonInteractive",
      "-EncodedCommand",
      Buffer.from(script, "utf16le").toString("base64"),
    ],
  };
}

/**
 * Begins a script whose answer or error we read: the console would change letters that its code page lacks, and
 * PowerShell would wrap an error in XML.
 */
export const POWERSHELL_REPLY = `$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
function Write-Text($stream, [string]$text) {
  $bytes = [Text.Encoding]::UTF8.GetBytes($text)
  $stream.Write($bytes, 0, $bytes.Length)
}
function Reply($text) { Write-Text ([Console]::OpenStandardOutput()) $text }
trap { Write-Text ([Console]::OpenStandardError()) $_.Exception.GetBaseException().Message; exit 1 }`;

/**
 * Begins a script that has PowerShell compile what it calls of Windows. To PowerShell the compiler's warnings are errors,
 * and it warns of folders in LIB that have gone: programming tools leave them behind.
 */
export const POWERSHELL_COMPILER = `$ErrorActionPreference = 'Stop'
$env:LIB = ''`;

/**
 * Begins a script that shows a dialog. It runs hidden, since its console would be a black window beside the dialog; but
 * then Windows also hides the first window that it shows. That is this one, which nobody is to see. It lies above all
 * windows, and so does the dialog that it owns.
 */
export const POWERSHELL_OWNER = `Add-Type -AssemblyName System.Windows.Forms
[System.Windows.Forms.Application]::EnableVisualStyles()
$owner = New-Object System.Windows.Forms.Form -Property @{
  Text = $env:ZORV_DIALOG_TITLE; TopMost = $true; Opacity = 0; StartPosition = 'CenterScreen'
}
$owner.Show()`;
