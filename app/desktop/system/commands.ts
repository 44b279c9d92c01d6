import { posix, win32 } from "node:path";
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
trap { Write-Text ([Console]::OpenStandardError()) $_.Exception.Message; exit 1 }`;
