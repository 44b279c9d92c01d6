import assert from "node:assert/strict";
import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";
import { after, test } from "node:test";
import { hasDisplay } from "./has_display.ts";
import { keepAbove } from "./keep_above.ts";
import type { Machine } from "./machine.ts";
import { opacityScript, setBrowserOpacity } from "./window_opacity.ts";

const BROWSER = 4711;
const ROOT = 1;

type Properties = Record<string, number[]>;

/** A display that knows only what we ask. Its windows are tables of properties, all children of the root. */
function talk(socket: Socket, windows: Map<number, Properties>): void {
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

const machine = (platform: NodeJS.Platform, display: string): Machine => ({
  platform,
  env: { DISPLAY: display, SystemRoot: "/no/system" },
  home: "/no/home",
  isProgram: () => false,
});

async function startDisplay(onConnection: (socket: Socket) => void): Promise<Machine> {
  const server = createServer({ noDelay: true }, onConnection).listen(0, "127.0.0.1").unref();
  await once(server, "listening");
  after(() => server.close());
  return machine("linux", `127.0.0.1:${(server.address() as AddressInfo).port - 6000}.0`);
}

test("all windows of the browser change, and no others", async () => {
  const own = { _NET_WM_PID: [BROWSER] };
  const other = { _NET_WM_PID: [BROWSER + 1] };
  const opacity = { _NET_WM_WINDOW_OPACITY: [0x80000000] };
  const cases: [what: string, root: Properties, before: Properties[], half: Properties[]][] = [
    [
      "listed by the window manager, one of them gone by now",
      { _NET_CLIENT_LIST: [2, 3, 99, 4] },
      [own, other, own],
      [{ ...own, ...opacity }, other, { ...own, ...opacity }],
    ],
    ["without a window manager", {}, [other, own], [other, { ...own, ...opacity }]],
    ["not yet listed", { _NET_CLIENT_LIST: [2] }, [other, own], [other, { ...own, ...opacity }]],
  ];
  for (const [what, root, before, half] of cases) {
    const windows = new Map([root, ...before].map((properties, index) => [ROOT + index, { ...properties }]));
    const display = await startDisplay((socket) => talk(socket, windows));
    assert.equal(await setBrowserOpacity(BROWSER, 0.5, display), true, what);
    assert.deepEqual([...windows.values()], [root, ...half], what);
    assert.equal(await setBrowserOpacity(BROWSER, 1, display), true, what);
    assert.deepEqual([...windows.values()], [root, ...before], `${what}: solid again`);
    assert.equal(await setBrowserOpacity(BROWSER + 2, 0.5, display), false, "a browser without a window");
  }
});

test("a dialog that another program shows belongs to the window that the user is in", async () => {
  const dialog: Properties = {};
  const windows = new Map<number, Properties>([
    [ROOT, { _NET_ACTIVE_WINDOW: [2], _NET_CLIENT_LIST: [2, 3] }],
    [2, { _NET_WM_PID: [BROWSER] }],
    [3, dialog],
  ]);
  const kept = keepAbove(BROWSER + 1, await startDisplay((socket) => talk(socket, windows)));
  dialog._NET_WM_PID = [BROWSER + 1];
  await kept;
  assert.deepEqual(dialog.WM_TRANSIENT_FOR, [2]);
});

test("a display that lets nobody in any more is none", async () => {
  assert.ok(await hasDisplay(await startDisplay((socket) => talk(socket, new Map()))));
  assert.ok(!(await hasDisplay(await startDisplay((socket) => socket.end(Buffer.alloc(8))))));
});

test("of many wishes at once, the last one counts", async () => {
  const window: Properties = { _NET_WM_PID: [BROWSER] };
  const display = await startDisplay((socket) =>
    talk(
      socket,
      new Map([
        [ROOT, {}],
        [2, window],
      ]),
    ),
  );
  const done = await Promise.all(
    [0.4, 0.9, 0.6].map((opacity) => setBrowserOpacity(BROWSER, opacity, display)),
  );
  assert.deepEqual(done, [false, false, true]);
  assert.deepEqual(window._NET_WM_WINDOW_OPACITY, [Math.round(0.6 * 0xffffffff)]);
});

test("where it is not possible, the answer is no", async () => {
  const cases: [what: string, Machine][] = [
    ["another system", machine("darwin", ":0")],
    ["no display", machine("linux", "")],
    ["a display in name only", machine("linux", "screen")],
    ["a display that hangs", await startDisplay(() => {})],
    ["a display that hangs up", await startDisplay((socket) => socket.end())],
    ["something else", await startDisplay((socket) => socket.write("HTTP/1.1 400 Bad Request\r\n\r\n"))],
    ["no PowerShell", machine("win32", "")],
  ];
  for (const [what, told] of cases) assert.equal(await setBrowserOpacity(BROWSER, 0.5, told), false, what);
});

test("only numbers come into the script for Windows", () => {
  assert.match(opacityScript(4711, 0.5), /::Set\(4711, 128\)/);
  const hostile = "1); Remove-Item C:\\ #" as unknown as number;
  assert.match(opacityScript(hostile, hostile), /::Set\(NaN, NaN\)/);
});
