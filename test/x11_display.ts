/** An X11 display without a screen, for what speaks to one. */

import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { after } from "node:test";

export const ROOT = 1;

export type Properties = Record<string, number[]>;

/** A display that knows only what we ask. Its windows are tables of properties, all children of the root. */
export function talk(socket: Socket, windows: Map<number, Properties>): void {
  const atoms = [""];
  let received = Buffer.alloc(0);
  let sequence = 0;

  const message = (kind: number, detail: number, first = 0, values: number[] = []): void => {
    const bytes = Buffer.alloc(32 + 4 * values.length);
    bytes.writeUInt8(kind, 0);
    bytes.writeUInt8(detail, 1);
    bytes.writeUInt16LE(sequence, 2);
    bytes.writeUInt32LE(kind === 1 ? values.length : 0, 4);
    bytes.writeUInt32LE(first, 8);
    bytes.writeUInt32LE(values.length, 16);
    for (const [index, value] of values.entries()) bytes.writeUInt32LE(value, 32 + 4 * index);
    socket.write(bytes);
  };
  const answer = (request: Buffer): void => {
    const [window = 0, atom = 0, , , , value = 0] = new Uint32Array(
      Uint8Array.from(request.subarray(4)).buffer,
    );
    const property = atoms[atom] ?? "";
    const properties = windows.get(window);
    sequence++;
    // An event that everyone gets when the keyboard's layout changes.
    message(34, 0);
    const [code] = request;
    if (code === 16) message(1, 0, atoms.push(request.toString("latin1", 8, 8 + window)) - 1);
    else if (!properties) message(0, 3, window);
    else if (code === 15) message(1, 0, ROOT, [...windows.keys()].slice(1));
    else if (code === 20) message(1, properties[property] ? 32 : 0, 6, properties[property]);
    else if (code === 18) properties[property] = [value];
    else if (code === 19) delete properties[property];
  };

  socket.on("error", () => {});
  socket.once("data", () => {
    const setup = Buffer.alloc(8 + 32 + 8 + 16 + 4);
    setup.writeUInt8(1, 0);
    setup.writeUInt16LE(setup.length / 4 - 2, 6);
    setup.writeUInt16LE("Maker".length, 24);
    setup.writeUInt8(2, 29);
    setup.writeUInt32LE(ROOT, setup.length - 4);
    // In two parts, as a long one comes.
    socket.write(setup.subarray(0, 30), () => socket.write(setup.subarray(30)));
    socket.on("data", (chunk) => {
      received = Buffer.concat([received, chunk]);
      while (received.length >= 4 && received.length >= 4 * received.readUInt16LE(2)) {
        const size = 4 * received.readUInt16LE(2);
        answer(received.subarray(0, size));
        received = received.subarray(size);
      }
    });
  });
}

/** Gives its name, as `DISPLAY` has it. */
export async function startDisplay(onConnection: (socket: Socket) => void): Promise<string> {
  const server = createServer({ noDelay: true }, onConnection).listen(0, "127.0.0.1").unref();
  await once(server, "listening");
  after(() => server.close());
  return `127.0.0.1:${(server.address() as AddressInfo).port - 6000}.0`;
}
