import assert from "node:assert/strict";
import { test } from "node:test";
import { devtoolsPort, wantsHeadless } from "./browser_choice.ts";

test("the window does without a screen only where there is none, or where a developer wants it so", () => {
  const cases: [
    packaged: boolean,
    platform: NodeJS.Platform,
    env: Record<string, string>,
    expected: boolean,
  ][] = [
    [false, "linux", { DISPLAY: ":0" }, false],
    [false, "linux", { DISPLAY: ":0", ZORV_HEADLESS: "1" }, true],
    [true, "linux", { DISPLAY: ":0", ZORV_HEADLESS: "1" }, false],
    [true, "linux", {}, true],
    [true, "linux", { WAYLAND_DISPLAY: "wayland-0" }, false],
    [true, "win32", {}, false],
  ];
  for (const [packaged, platform, env, expected] of cases) {
    assert.equal(wantsHeadless(packaged, platform, env), expected, JSON.stringify([packaged, platform, env]));
  }
});

test("a package opens no port to the page, whatever the environment says", () => {
  assert.equal(devtoolsPort(true, { ZORV_DEVTOOLS_PORT: "9222" }), undefined);
  assert.equal(devtoolsPort(false, { ZORV_DEVTOOLS_PORT: "0" }), 0);
  for (const port of ["", "-1", "70000", "any"]) {
    assert.equal(devtoolsPort(false, { ZORV_DEVTOOLS_PORT: port }), undefined, port);
  }
});
