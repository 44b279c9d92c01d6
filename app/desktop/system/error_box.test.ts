import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PATIENCE_MS } from "../../../test/until.ts";
import { errorBox, showErrorBox } from "./error_box.ts";
import { type Machine, thisMachine } from "./machine.ts";

const machine = (platform: NodeJS.Platform, programs: string[] = []): Machine => ({
  platform,
  env: { PATH: "/programs", SystemRoot: "C:\\Windows" },
  home: "/",
  isProgram: (path) => programs.includes(path),
});

const title = "Tools";
const message = `'; rm -rf "$HOME" <b>`;

test("the box is the first that the machine has, and gets the texts as they are", () => {
  const cases: [programs: string[], box: ReturnType<typeof errorBox>][] = [
    [
      ["/programs/xmessage", "/programs/zenity", "/programs/kdialog"],
      { file: "/programs/zenity", args: ["--error", "--no-markup", "--title=Tools", `--text=${message}`] },
    ],
    [
      ["/programs/xmessage", "/programs/kdialog"],
      { file: "/programs/kdialog", args: ["--title", title, "--error", message] },
    ],
    [["/programs/xmessage"], { file: "/programs/xmessage", args: ["-center", "-title", title, message] }],
    [[], undefined],
  ];
  for (const [programs, box] of cases) {
    assert.deepEqual(errorBox(title, message, machine("linux", programs)), box);
  }
  assert.deepEqual(errorBox(title, message, machine("darwin"))?.args.slice(-2), [title, message]);
});

test("on Windows the texts stay out of the script", () => {
  const box = errorBox(title, message, machine("win32"));
  assert.equal(box?.file, "C:\\Windows\\System32\\WindowsPowerShell\\v1.0\\powershell.exe");
  assert.deepEqual(box.env, { ZORV_DIALOG_TITLE: title, ZORV_DIALOG_MESSAGE: message });
  const script = Buffer.from(box.args.at(-1) ?? "", "base64").toString("utf16le");
  assert.match(script, /MessageBox\]::Show\(\$owner, \$env:ZORV_DIALOG_MESSAGE, \$env:ZORV_DIALOG_TITLE,/);
});

test("the text reaches standard error whatever becomes of the box", async (context) => {
  const said = context.mock.method(console, "error", () => {});
  await showErrorBox(title, "no box", machine("linux"));
  await showErrorBox(title, "a box that can't start", machine("linux", ["/programs/kdialog"]));
  await showErrorBox(title, "a text that no program takes\0", machine("linux", ["/programs/kdialog"]));
  assert.deepEqual(
    said.mock.calls.map(({ arguments: [text] }) => text),
    ["Tools: no box", "Tools: a box that can't start", "Tools: a text that no program takes\0"],
  );
});

test("the box can read every letter, whatever the user's locale, and nobody waits until he has read them", {
  skip: notOnWindows.scripts,
}, async (context) => {
  context.mock.method(console, "error", () => {});
  const programs = temporaryFolder();
  const letters = join(programs, "letters");
  const closed = join(programs, "closed");
  execFileSync("mkfifo", [letters, closed]);
  // The real one shows nothing when a text has letters that it can't read.
  const box = `#!/bin/sh\nlocale charmap > '${letters}'\ncat '${closed}'`;
  writeFileSync(join(programs, "zenity"), box, { mode: 0o755 });
  const env = { PATH: `${programs}:/bin:/usr/bin`, LC_ALL: "C" };
  const told = showErrorBox(title, "/home/Zoë is full", { ...thisMachine(), env }).then(() => "told");
  assert.equal(await readFile(letters, "utf8"), "UTF-8\n");
  const how = await Promise.race([told, delay(PATIENCE_MS, "still waits for the user", { ref: false })]);
  await writeFile(closed, "");
  assert.equal(how, "told");
});
