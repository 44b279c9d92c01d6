import { createHash } from "node:crypto";
import { lstat, mkdir, rm, rmdir } from "node:fs/promises";
import { connect, createServer, type Server, type Socket } from "node:net";
import { tmpdir } from "node:os";
import { resolve as absolute, join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { type Machine, thisMachine } from "./machine.ts";

type FolderClaim = { owned: true; release(): void } | { owned: false };

/** What a launch says to the owner, and the owner back. */
const WORD = "launched";

/** One that ends may have to write the user's files first. An owner that takes longer is stuck, but it is there. */
const ANSWER_MS = 20_000;

/** Each round that fails means that another launch came or went meanwhile. */
const ROUNDS = 20;

/** A launch that takes over what a crash left has done so long before. */
const TURN_MS = 20;

/** On Windows they have names in place of files. */
const PIPES = "\\\\.\\pipe\\";

/** What every system takes as a socket's path. */
const MAX_PATH_BYTES = 100;

/**
 * Makes this process the owner of a folder for as long as it lives, unless another process is. That one then
 * runs its `onOtherLaunch`. If that fails, the owner is about to end: the folder is ours when it has.
 */
export async function claimFolder(
  folder: string,
  onOtherLaunch: () => unknown,
  { platform }: Pick<Machine, "platform"> = thisMachine(),
): Promise<FolderClaim> {
  try {
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const address = await ownerAddress(absolute(folder), platform);
    for (let round = 0; round < ROUNDS; round++) {
      let server = await listen(address, onOtherLaunch);
      if (!server && (await isAnswered(address))) return { owned: false };
      server ??= await takeOver(address, onOtherLaunch);
      if (server) return { owned: true, release: () => void server.close() };
    }
    // Whoever had the turn crashed in it.
    await rmdir(turnOf(address));
  } catch {
    // Where no claim can be made, two windows are better than none.
  }
  return { owned: true, release() {} };
}

/** Where the owner of a folder listens. */
export async function ownerAddress(folder: string, platform: NodeJS.Platform): Promise<string> {
  const digest = createHash("sha256").update(folder).digest("hex").slice(0, 16);
  if (platform === "win32") return `${PIPES}zorv-owner-${digest}`;
  const inside = join(folder, "owner");
  if (Buffer.byteLength(inside) <= MAX_PATH_BYTES) return inside;

  const user = process.getuid?.();
  const shared = join(tmpdir(), `zorv-owners-${user}`);
  await mkdir(shared, { mode: 0o700 }).catch(() => {});
  const { uid, mode } = await lstat(shared);
  // Anyone may make folders there; in theirs, they could answer in our name.
  if (uid !== user || (mode & 0o077) !== 0) throw new Error(`${shared} is open to others`);
  return join(shared, digest);
}

/** None when the address is taken. */
function listen(address: string, onOtherLaunch: () => unknown): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => answer(socket, onOtherLaunch));
    server.on("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(undefined) : reject(error),
    );
    // Otherwise an application that runs as an administrator would not hear of a launch without these rights.
    const open = address.startsWith(PIPES);
    server.listen({ path: address, readableAll: open, writableAll: open }, () => resolve(server));
    server.unref();
  });
}

function answer(socket: Socket, onOtherLaunch: () => unknown): void {
  socket.unref();
  socket.on("error", () => {});
  socket.once("data", async (said) => {
    try {
      if (said.toString() !== WORD) return void socket.destroy();
      await onOtherLaunch();
      socket.end(WORD);
    } catch {
      // Left open, the line breaks when this process ends, which is what the other one waits for.
    }
  });
}

/** Whether a live process is there, which then knows of this launch. */
function isAnswered(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address, () => socket.write(WORD));
    const found = () => {
      resolve(true);
      socket.destroy();
    };
    socket.once("data", found);
    socket.setTimeout(ANSWER_MS, found);
    socket.on("error", () => {});
    socket.once("close", () => resolve(false));
  });
}

const turnOf = (address: string): string => `${address}-turn`;

/**
 * Takes the address over from a process that crashed. Launches do so in turn, or one could remove what another
 * has just put there. A named pipe goes with its process, so on Windows no turn can be had, nor is one needed.
 */
async function takeOver(address: string, onOtherLaunch: () => unknown): Promise<Server | undefined> {
  try {
    await mkdir(turnOf(address));
  } catch {
    await delay(TURN_MS);
    return undefined;
  }
  try {
    if (await isAnswered(address)) return undefined;
    await rm(address, { force: true });
    return await listen(address, onOtherLaunch);
  } finally {
    await rmdir(turnOf(address));
  }
}
