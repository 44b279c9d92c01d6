import assert from "node:assert/strict";
import { test } from "node:test";
import { type BrowserStart, browserArguments } from "./browser_arguments.ts";

const start: BrowserStart = {
  dataFolder: "/profile/browser",
  windowClass: "brassfern",
  firstPage: "data:,",
  bounds: { x: 10, width: 900, height: 600 },
  headless: false,
  devtoolsPort: undefined,
};
const user = { platform: "linux", root: false, env: { DISPLAY: ":0" } } as const;

test("a player's browser keeps its sandbox and opens no port", () => {
  const args = browserArguments(start, user);
  assert.deepEqual(
    args.filter((arg) => /sandbox|test-type|port|headless/.test(arg)),
    [],
  );
  assert.ok(args.includes("--window-size=900,600"));
  assert.ok(!args.some((arg) => arg.startsWith("--window-position")), "half a position is none");
  assert.ok(browserArguments(start, { ...user, root: true }).includes("--no-sandbox"));
});

test("on Linux, the browser is told which window system there is", () => {
  assert.ok(browserArguments(start, user).includes("--ozone-platform=x11"));
  const env = { WAYLAND_DISPLAY: "wayland-0" };
  assert.ok(browserArguments(start, { ...user, env }).includes("--ozone-platform=wayland"));
});
