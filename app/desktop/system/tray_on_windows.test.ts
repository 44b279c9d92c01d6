import assert from "node:assert/strict";
import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { until } from "../../../test/until.ts";
import { powershell } from "./commands.ts";
import type { TrayIcon } from "./tray.ts";
import { stayOnWindows } from "./tray_on_windows.ts";

/** In place of PowerShell: it clicks the second item, then the icon itself, and stays until it is told to end. */
const PANEL = `
const pipe = require("net").connect("\\\\\\\\.\\\\pipe\\\\" + process.env.ZORV_TRAY_PIPE);
const [, second] = process.env.ZORV_TRAY_MENU.split("|");
pipe.write(Buffer.from(second === "Söhne & Co" ? [1, 0, 9] : [9]));
pipe.resume().on("close", () => require("fs").writeFileSync(__filename + ".ended", ""));`;

test("on Windows the menu is another program's, which ends with the stay", {
  skip: notOnWindows.scripts,
}, async () => {
  const folder = temporaryFolder();
  const env = { PATH: `${folder}:/bin:/usr/bin` };
  // Here the whole Windows path is the name of a program on the search path.
  const program = join(folder, powershell("", { env }).file);
  const clicked: string[] = [];
  const menu = ["Open", "Söhne & Co"].map((label) => ({ label, run: () => void clicked.push(label) }));
  const icon: TrayIcon = { title: "", picture: "", menu };

  writeFileSync(program, `#!${process.execPath}\n${PANEL}`, { mode: 0o755 });
  const end = await stayOnWindows(icon, { env });
  await until("both clicks have come", () => clicked.length === 2);
  assert.deepEqual(clicked, ["Söhne & Co", "Open"]);
  await end();
  assert.ok(existsSync(`${program}.ended`));

  writeFileSync(program, "#!/bin/sh\nexit 1", { mode: 0o755 });
  await assert.rejects(stayOnWindows(icon, { env }), /could not be shown/);
});
