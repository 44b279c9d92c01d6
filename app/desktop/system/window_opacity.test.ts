import assert from "node:assert/strict";
import type { Socket } from "node:net";
import { test } from "node:test";
import { type Properties, ROOT, startDisplay as startX11Display, talk } from "../../../test/x11_display.ts";
import { hasDisplay } from "./has_display.ts";
import { keepAbove } from "./keep_above.ts";
import type { Machine } from "./machine.ts";
import { opacityScript, setBrowserOpacity } from "./window_opacity.ts";

const BROWSER = 4711;
const machine = (platform: NodeJS.Platform, display: string): Machine => ({
  platform,
  env: { DISPLAY: display, SystemRoot: "/no/system" },
  home: "/no/home",
  isProgram: () => false,
});

const startDisplay = async (onConnection: (socket: Socket) => void): Promise<Machine> =>
  machine("linux", await startX11Display(onConnection));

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
