import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { connect, type NetConnectOpts } from "node:net";
import { hostname } from "node:os";
import { join } from "node:path";
import type { Machine } from "./machine.ts";

/** A display that hangs must not hold up the window; one that is busy with the game still answers. */
const LONGEST_SILENCE_MS = 2000;
const MAX_REPLY_BYTES = 1 << 20;
const MAX_VALUES = 4096;

/** The protocol's numbers for what we ask of it. */
const QUERY_TREE = 15;
const INTERN_ATOM = 16;
const CHANGE_PROPERTY = 18;
const DELETE_PROPERTY = 19;
const GET_PROPERTY = 20;

const COOKIE = "MIT-MAGIC-COOKIE-1";
const TYPES = { number: 6, window: 33 };
const REPLY = 1;

/** Enough of the X11 protocol to read and write the properties of windows. One question at a time. */
interface X11Client {
  root: number;
  atom(name: string): Promise<number>;
  /** The numbers in a property; none if the window lacks it or has gone. */
  values(window: number, property: number): Promise<number[]>;
  children(window: number): Promise<number[]>;
  /** Writes a number into a property; without one, removes the property. */
  setValue(window: number, property: number, value: number | undefined, type?: keyof typeof TYPES): void;
  close(): void;
}

const padded = (length: number): number => Math.ceil(length / 4) * 4;

/** Nearly every request is a row of 32-bit numbers, some with a text after it. */
function request(code: number, numbers: number[], text = ""): Buffer {
  const bytes = Buffer.alloc(4 + 4 * numbers.length + padded(text.length));
  bytes.writeUInt8(code, 0);
  bytes.writeUInt16LE(bytes.length / 4, 2);
  for (const [index, number] of numbers.entries()) bytes.writeUInt32LE(number, 4 + 4 * index);
  bytes.write(text, 4 + 4 * numbers.length, "latin1");
  return bytes;
}

const numbersIn = (reply: Buffer, count: number): number[] =>
  Array.from({ length: count }, (_, index) => reply.readUInt32LE(32 + 4 * index));

/** Talks to the display that `$DISPLAY` names. Every failure, lateness included, rejects the call under way. */
export async function connectX11({ env, home }: Machine): Promise<X11Client> {
  const { number, address } = displayAddress(env.DISPLAY ?? "");
  const cookies = await readFile(env.XAUTHORITY || join(home, ".Xauthority")).catch(() => Buffer.alloc(0));
  const cookie = findCookie(cookies, number, hostname());

  const socket = connect({ ...address, noDelay: true });
  socket.setTimeout(LONGEST_SILENCE_MS, () => socket.destroy(new Error("The display has not answered")));
  // Whoever waits hears of it through the reading; when nobody does, it must not end the process.
  socket.on("error", () => {});
  const chunks: AsyncIterator<Buffer> = socket[Symbol.asyncIterator]();
  let received = Buffer.alloc(0);
  let sent = 0;

  const take = async (size: number): Promise<Buffer> => {
    if (size > MAX_REPLY_BYTES) throw new Error("The display's reply is too long");
    while (received.length < size) {
      const { value, done } = await chunks.next();
      if (done) throw new Error("The display ended the conversation");
      received = Buffer.concat([received, value]);
    }
    const taken = received.subarray(0, size);
    received = received.subarray(size);
    return taken;
  };
  const send = (bytes: Buffer): void => {
    socket.write(bytes);
    sent++;
  };
  /** The reply; undefined when the display answers with an error, mostly because the window has gone. */
  const ask = async (bytes: Buffer): Promise<Buffer | undefined> => {
    send(bytes);
    for (;;) {
      const head = await take(32);
      const kind = head.readUInt8(0);
      const rest = kind === REPLY ? await take(4 * head.readUInt32LE(4)) : Buffer.alloc(0);
      // Between the replies come events, and errors about what was only sent.
      if (kind <= REPLY && head.readUInt16LE(2) === (sent & 0xffff)) {
        return kind === REPLY ? Buffer.concat([head, rest]) : undefined;
      }
    }
  };

  try {
    await once(socket, "connect");
    socket.write(greeting(cookie));
    const head = await take(8);
    if (head.readUInt8(0) !== 1) throw new Error("The display refused the conversation");
    const setup = await take(4 * head.readUInt16LE(6));
    // The first screen follows the vendor's name and the list of picture formats.
    const root = setup.readUInt32LE(32 + padded(setup.readUInt16LE(16)) + 8 * setup.readUInt8(21));

    return {
      root,
      atom: async (name) => (await ask(request(INTERN_ATOM, [name.length], name)))?.readUInt32LE(8) ?? 0,
      async values(window, property) {
        const reply = await ask(request(GET_PROPERTY, [window, property, 0, 0, MAX_VALUES]));
        return reply?.readUInt8(1) === 32 ? numbersIn(reply, reply.readUInt32LE(16)) : [];
      },
      async children(window) {
        const reply = await ask(request(QUERY_TREE, [window]));
        return reply ? numbersIn(reply, reply.readUInt16LE(16)) : [];
      },
      setValue: (window, property, value, type = "number") =>
        send(
          value === undefined
            ? request(DELETE_PROPERTY, [window, property])
            : request(CHANGE_PROPERTY, [window, property, TYPES[type], 32, 1, value]),
        ),
      close: () => void socket.destroy(),
    };
  } catch (error) {
    socket.destroy();
    throw error;
  }
}

/** "host:7.0" is display 7 of that host; without a host, or with "unix", it is reached by a local socket. */
export function displayAddress(display: string): { number: string; address: NetConnectOpts } {
  const [, host, number] = /^(.*):(\d+)(?:\.\d+)?$/.exec(display) ?? [];
  if (number === undefined) throw new Error(`Not a display: ${display}`);
  const address =
    host && host !== "unix" ? { host, port: 6000 + Number(number) } : { path: `/tmp/.X11-unix/X${number}` };
  return { number, address };
}

/**
 * The secret that lets us talk to a display, from the file in which the session keeps them. Entries of an
 * earlier name of this machine may still be there, so the present one goes first.
 */
export function findCookie(file: Buffer, displayNumber: string, host: string): Buffer {
  let at = 0;
  const field = (): Buffer => {
    const start = at + 2;
    at = start + file.readUInt16BE(at);
    return file.subarray(start, at);
  };
  const cookies: { address: string; data: Buffer }[] = [];
  while (at < file.length) {
    at += 2;
    const [address, number, name, data] = [field(), field(), field(), field()];
    const fits = number.length === 0 || number.toString() === displayNumber;
    if (fits && name.toString() === COOKIE) cookies.push({ address: address.toString(), data });
  }
  return (cookies.find(({ address }) => address === host) ?? cookies[0])?.data ?? Buffer.alloc(0);
}

function greeting(cookie: Buffer): Buffer {
  const name = cookie.length > 0 ? COOKIE : "";
  const bytes = Buffer.alloc(12 + padded(name.length) + padded(cookie.length));
  // "l": the numbers that follow begin with their low byte.
  bytes.write("l", 0);
  bytes.writeUInt16LE(11, 2);
  bytes.writeUInt16LE(name.length, 6);
  bytes.writeUInt16LE(cookie.length, 8);
  bytes.write(name, 12);
  cookie.copy(bytes, 12 + padded(name.length));
  return bytes;
}
