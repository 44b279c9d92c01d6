/*
 * Runs bringForward as if on Windows, with a shell script in PowerShell's place that writes its
 * environment and arguments to a file. The test then decodes the script it was given and checks
 * that the title came through.
 */
import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../../test/not_on_windows.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { bringForward } from "./bring_forward.ts";
import { powershell } from "./commands.ts";
import { thisMachine } from "./machine.ts";

test("on Windows, whoever starts the application once more has its window in front", {
  skip: notOnWindows.scripts,
}, async () => {
  const programs = temporaryFolder();
  const env = { PATH: `${programs}:/bin:/usr/bin` };
  const told = join(programs, "told");
  // Here the whole Windows path is the name of a program on the search path.
  const program = join(programs, powershell("", { env }).file);
  writeFileSync(program, `#!/bin/sh\n(env; printf '%s\\n' "$@") > '${told}'`, { mode: 0o755 });
  await bringForward("Brassfern — Zoë", { ...thisMachine(), platform: "win32", env });
  const lines = readFileSync(told, "utf8").trim().split("\n");
  // The script is the last argument, as base64 of UTF-16. The variable's name is read from it, so
  // renaming that in bringForward breaks nothing here.
  const script = Buffer.from(lines.at(-1) ?? "", "base64").toString("utf16le");
  const [, title] = /::AppActivate\(\$env:(\w+)\)/.exec(script) ?? [];
  assert.ok(lines.includes(`${title}=Brassfern — Zoë`));
});
