import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { type Properties, ROOT, startDisplay, talk } from "../../../test/x11_display.ts";
import type { Browser } from "../../desktop/browser.ts";
import { readCommandLine } from "../launch/command_line.ts";
import { createOperationRegistry } from "../operation_registry.ts";
import { beginIn } from "./begin_window.ts";
import { createMainWindow } from "./main_window.ts";

test("a browser that takes no orders is ended, and the error says what to do", {
  skip: notOnWindows.scripts,
}, async ({ mock }) => {
  const folder = temporaryFolder();
  const executable = join(folder, "browser.cjs");
  const started = join(folder, "started");
  writeFileSync(started, "");
  writeFileSync(
    executable,
    `#!${process.execPath}
    process.on("SIGTERM", () => {});
    require("fs").writeFileSync(${JSON.stringify(started)}, String(process.pid));
    setInterval(() => {}, 1000);`,
    { mode: 0o755 },
  );

  mock.timers.enable({ apis: ["setTimeout"] });
  const launch = { profile: folder, commandLine: readCommandLine([]) };
  const window = createMainWindow({
    ...launch,
    registry: createOperationRegistry(),
    subscriptions: [],
    pageScript: executable,
    onPageCrash() {},
  });
  // The user starts the application once more meanwhile.
  void window.wanted();
  let isShown = false;
  void window.show().then(() => {
    isShown = true;
  });
  let isRefused = false;
  const refused = assert
    .rejects(
      window.open(
        await beginIn({ executable, dataFolder: folder, headless: true, devtoolsPort: undefined }, launch),
        {},
      ),
      /RemoteDebuggingAllowed.*set ZORV_BROWSER to/,
    )
    .finally(() => {
      isRefused = true;
    });
  const browser = () => Number(readFileSync(started, "utf8"));
  while (!browser() || window.opacity() === undefined) await new Promise(setImmediate);

  const shown: Properties = { _NET_WM_PID: [browser()] };
  const portal: Properties = { _NET_WM_PID: [1] };
  window.accompany({ pid: 1, exited: new Promise(() => {}) } as unknown as Browser);
  const windows = new Map([
    [ROOT, {}],
    [2, shown],
    [3, portal],
  ]);
  const { DISPLAY } = process.env;
  process.env.DISPLAY = await startDisplay((socket) => talk(socket, windows));
  await window.setOpacity(0.5);
  process.env.DISPLAY = DISPLAY ?? "";

  while (!isRefused) {
    mock.timers.tick(60_000);
    await new Promise(setImmediate);
  }
  await refused;
  assert.ok(!isShown, "the other launch still waits, and may open a window of its own");
  assert.throws(() => process.kill(browser(), 0), { code: "ESRCH" });
  for (const { _NET_WM_WINDOW_OPACITY: opacity } of [shown, portal]) {
    assert.deepEqual(opacity, [0x80000000], "the slider for it reaches its windows");
  }
});
