/** What stands in for the programs of Windows: Linux' Chromium and Python, and a user who answers PowerShell's dialogs. */

import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, win32 } from "node:path";

/** How a Windows program was started. */
export interface Start {
  id: number;
  path: string;
  args: string[];
  env: Record<string, string>;
  folder: string;
}

export interface LinuxProgram {
  file: string;
  args: string[];
  env?: Record<string, string>;
  folder?: string;
  /** Speaks on streams 3 and 4 as well. */
  hasPipes?: boolean;
}

/** What it writes, and then ends with `code`. */
interface Answer {
  says: string;
  code?: number;
}

const isWindowsPath = (text: string): boolean => /^[a-z]:[\\/]/i.test(text);

// Chromium refuses to run as root with its sandbox.
const AS_ROOT = process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : [];
const CHROMIUM = [...AS_ROOT, "--headless", "--screen-info={1920x1080}", "--password-store=basic"];

/** What the stand-ins do on the Windows whose drives are in `prefix`. */
export function programsOn(prefix: string): Record<string, (start: Start) => LinuxProgram | Answer> {
  /** Python starts the application's own tools with Linux' Node.js. */
  function linuxPath(path: string): string {
    if (/\.exe$/i.test(path)) return process.execPath;
    const root = (drive: string) => (drive === "z" ? "/" : `${prefix}/dosdevices/${drive}:/`);
    return path
      .replace(/^([a-z]):[\\/]?/i, (_, drive: string) => root(drive.toLowerCase()))
      .replaceAll("\\", "/");
  }
  const translated = (text: string): string =>
    isWindowsPath(text)
      ? linuxPath(text)
      : text
          .replace(/^(--[\w-]+=)([a-z]:[\\/].*)$/i, (_, name: string, path: string) => name + linuxPath(path))
          // In Python code, as JSON writes it.
          .replace(/"[a-z]:\\\\(?:[^"\\]|\\.)*"/gi, (quoted) =>
            JSON.stringify(linuxPath(JSON.parse(quoted))),
          );

  // What is called "python3" may be a script that first looks for one, which takes long.
  const interpreter = execFileSync("python3", ["-c", "import sys; print(sys.executable)"], {
    encoding: "utf8",
  }).trim();
  const python = ({ args, env, folder }: Start): LinuxProgram => ({
    file: interpreter,
    args: args.filter((arg) => arg !== "-3").map(translated),
    env: Object.fromEntries(
      Object.entries(env)
        .filter(([name]) => /^(PYTHON|ZORV|TARV)/.test(name))
        .map(([name, value]) => [name, translated(value)]),
    ),
    folder: linuxPath(folder),
  });

  return {
    "chrome.exe"({ args, env }) {
      // The real one, started by an administrator, starts itself anew without his rights, and without our pipes.
      if (!args.includes("--do-not-de-elevate")) return { says: "" };
      // So does one that was updated while it ran, to finish the update.
      const update = join(linuxPath(env.LOCALAPPDATA ?? ""), "new_chrome.exe");
      if (existsSync(update)) {
        rmSync(update);
        return { says: "" };
      }
      // Stories take hold of the page by its port, and a package opens none by itself.
      const port = args.some((arg) => arg.startsWith("--remote-debugging-port"))
        ? []
        : ["--remote-debugging-port=0"];
      return {
        file: "chromium",
        args: [...CHROMIUM, ...port, ...args.map(translated)],
        hasPipes: true,
      };
    },
    "python.exe": python,
    "python3.exe": python,
    "powershell.exe"({ args, env }) {
      const script = Buffer.from(args.at(-1) ?? "", "base64").toString("utf16le");
      const home = env.LOCALAPPDATA ?? "";
      if (script.includes("GetFolderPath")) return { says: win32.join(home, "Documents") };
      if (!script.includes("ShowDialog")) return { says: "" };
      const asked = Object.entries(env).filter(([name]) => name.startsWith("ZORV_DIALOG"));
      writeFileSync(join(linuxPath(home), "asked"), asked.map((setting) => setting.join("=")).join("\n"));
      const choice = join(linuxPath(home), "chosen");
      return { says: existsSync(choice) ? readFileSync(choice, "utf8") : "" };
    },
    // Their exit codes tell nothing.
    "explorer.exe": () => ({ says: "", code: 1 }),
    "rundll32.exe": () => ({ says: "", code: 1 }),
  };
}
