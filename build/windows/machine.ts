/**
 * The Linux side of the stand-ins for Windows programs: it starts the real Chromium and the real Python for them, and
 * plays the user for the dialogs of PowerShell.
 */

import { type ChildProcess, spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { appendFileSync, existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { constants } from "node:os";
import { join, win32 } from "node:path";
import { setTimeout as delay } from "node:timers/promises";

/** How a Windows program was started. */
interface Start {
  id: number;
  path: string;
  args: string[];
  env: Record<string, string>;
  folder: string;
}

interface LinuxProgram {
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

const CHROMIUM = ["--headless", "--no-sandbox", "--test-type", "--password-store=basic"];

/** What the stand-ins do on the Windows whose drives are in `prefix`. */
function programsOn(prefix: string): Record<string, (start: Start) => LinuxProgram | Answer> {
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

  const python = ({ args, env, folder }: Start): LinuxProgram => ({
    file: "python3",
    args: args.filter((arg) => arg !== "-3").map(translated),
    env: Object.fromEntries(
      Object.entries(env)
        .filter(([name]) => /^(PYTHON|ZORV|TARV)/.test(name))
        .map(([name, value]) => [name, translated(value)]),
    ),
    folder: linuxPath(folder),
  });

  return {
    "chrome.exe"({ args }) {
      // The real one, started by an administrator, starts itself anew without his rights, and without our pipes.
      if (!args.includes("--do-not-de-elevate")) return { says: "" };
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
    "explorer.exe": () => ({ says: "", code: 1 }),
    "rundll32.exe": () => ({ says: "" }),
  };
}

/** Chromium on Linux makes links that Windows programs can't remove. Only a second one started there needs them. */
function removeLinks(profile: string): void {
  for (const name of ["Lock", "Cookie", "Socket"]) rmSync(`${profile}/Singleton${name}`, { force: true });
}

function startProgram({ file, args, env, folder, hasPipes }: LinuxProgram): ChildProcess {
  const child = spawn(file, args, {
    ...(folder && { cwd: folder }),
    env: { ...process.env, ...env },
    stdio: ["pipe", "pipe", "pipe", ...(hasPipes ? (["pipe", "pipe"] as const) : [])],
  });
  const profile = args.find((arg) => arg.startsWith("--user-data-dir="))?.slice(16);
  if (profile) {
    const tidying = setInterval(removeLinks, 100, profile);
    child.once("exit", () => {
      clearInterval(tidying);
      removeLinks(profile);
    });
  }
  return child;
}

/** Each message has a letter for its kind, its size in four bytes, and its bytes. */
function readMessages(socket: Socket, take: (kind: string, bytes: Buffer) => void): void {
  let waiting = Buffer.alloc(0);
  socket.on("data", (bytes) => {
    waiting = Buffer.concat([waiting, bytes]);
    while (waiting.length >= 5) {
      const end = 5 + waiting.readUInt32LE(1);
      if (waiting.length < end) return;
      take(String.fromCharCode(waiting[0] as number), waiting.subarray(5, end));
      waiting = waiting.subarray(end);
    }
  });
}

function sendMessage(socket: Socket, kind: string, bytes: Buffer): void {
  if (socket.destroyed) return;
  const head = Buffer.from([kind.charCodeAt(0), 0, 0, 0, 0]);
  head.writeUInt32LE(bytes.length, 1);
  socket.write(Buffer.concat([head, bytes]));
}

/** Serves the stand-ins of the Windows in `prefix`. Which programs it has started, and which ended, goes to `log`. */
export async function startMachine(prefix: string, log: string) {
  const programs = programsOn(prefix);
  const key = randomBytes(16).toString("hex");
  const note = (entry: object) => appendFileSync(log, `${JSON.stringify(entry)}\n`);

  function serve(socket: Socket): void {
    const start: Start = { id: 0, args: [], env: {}, path: "", folder: "" };
    let isKnown = false;
    let child: ChildProcess | undefined;

    function run(): void {
      const { id, path, args, env } = start;
      const command = [path, ...args].join(" ");
      note({ event: "started", id, command, home: env.LOCALAPPDATA });
      const program = programs[win32.basename(path).toLowerCase()]?.(start) ?? { says: "", code: 96 };
      const end = (code: number) => {
        note({ event: "ended", id });
        sendMessage(socket, "x", Buffer.from(`${code}`));
      };
      if ("says" in program) {
        sendMessage(socket, "1", Buffer.from(program.says));
        end(program.code ?? 0);
        return;
      }
      const started = startProgram(program);
      child = started;
      for (const at of [1, 2, 4]) {
        child.stdio[at]?.on("data", (bytes) => sendMessage(socket, `${at}`, bytes));
      }
      for (const stream of child.stdio) stream?.on("error", () => {});
      child.once("error", () => end(95));
      child.once("exit", async (code, signal) => {
        // What it has left behind may hold its streams for long.
        await Promise.race([once(started, "close"), delay(500)]);
        end(code ?? constants.signals[signal as NodeJS.Signals]);
      });
    }

    const parts: Record<string, (text: string) => void> = {
      p: (path) => {
        start.path = path;
      },
      i: (id) => {
        start.id = Number(id);
      },
      a: (arg) => start.args.push(arg),
      d: (folder) => {
        start.folder = folder;
      },
      e(setting) {
        // Windows keeps the folder of each drive in settings that begin with "=".
        const at = setting.indexOf("=", 1);
        start.env[setting.slice(0, at)] = setting.slice(at + 1);
      },
      g: run,
    };
    readMessages(socket, (kind, bytes) => {
      if (!isKnown) {
        isKnown = kind === "k" && `${bytes}` === door;
        if (!isKnown) socket.destroy();
      } else if (parts[kind]) {
        parts[kind](`${bytes}`);
      } else {
        const stream = child?.stdio[Number(kind)];
        if (!stream || !("write" in stream)) return;
        if (bytes.length) stream.write(bytes);
        else stream.end();
      }
    });
    socket.on("error", () => {});
    // Ended from outside, as Windows ends a program: what it stands for ends as well.
    socket.on("close", () => child?.kill("SIGKILL"));
  }

  const server = createServer(serve);
  await once(server.listen(0, "127.0.0.1"), "listening");
  const door = `${(server.address() as AddressInfo).port} ${key}`;
  writeFileSync(`${prefix}/drive_c/machine`, door, { mode: 0o600 });
  return { stop: () => server.close() };
}
