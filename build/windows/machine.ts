/** The Linux side of the stand-ins for Windows programs: each of them is a `relay.exe`, which connects to it. */

import { type ChildProcess, spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { appendFileSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { constants } from "node:os";
import { win32 } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { type LinuxProgram, programsOn, type Start } from "./programs.ts";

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
  const children = new Map<number, ChildProcess>();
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
      children.set(id, started);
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
      // A relay's other connection, which is open for as long as the relay runs, whatever becomes of the first.
      l: (id) => socket.on("close", () => children.get(Number(id))?.kill("SIGKILL")),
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
