import assert from "node:assert/strict";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../test/not_on_windows.ts";
import { readCommandLine } from "./command_line.ts";
import { createMainWindow } from "./main_window.ts";
import { createOperationRegistry } from "./operation_registry.ts";

test("a browser that takes no orders is ended, and the error says what to do", {
  skip: notOnWindows.scripts,
}, async (t) => {
  const folder = mkdtempSync(join(tmpdir(), "mute-browser-"));
  t.after(() => rmSync(folder, { recursive: true }));
  const executable = join(folder, "browser.cjs");
  const started = join(folder, "started");
  writeFileSync(
    executable,
    `#!${process.execPath}
    process.on("SIGTERM", () => {});
    require("fs").writeFileSync(${JSON.stringify(started)}, String(process.pid));
    setInterval(() => {}, 1000);`,
    { mode: 0o755 },
  );

  const window = createMainWindow({
    profile: folder,
    commandLine: readCommandLine([]),
    registry: createOperationRegistry(),
    subscriptions: [],
    pageScript: executable,
    onPageCrash() {},
    openingMs: 100,
  });
  await assert.rejects(
    window.open({ executable, dataFolder: folder, headless: true, devtoolsPort: undefined }, {}),
    /RemoteDebuggingAllowed.*set ZORV_BROWSER to/,
  );
  assert.throws(() => process.kill(Number(readFileSync(started, "utf8")), 0), { code: "ESRCH" });
});
