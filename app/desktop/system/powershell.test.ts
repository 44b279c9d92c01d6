import assert from "node:assert/strict";
import { test } from "node:test";
import { askPowershell, POWERSHELL_REPLY } from "./commands.ts";
import { thisMachine } from "./machine.ts";
import { opacityScript } from "./window_opacity.ts";

test("PowerShell answers and complains in any letters, and can compile what we call of Windows", {
  skip: process.platform !== "win32" && "only Windows has it",
}, async () => {
  const ask = (script: string) => askPowershell(script, thisMachine());
  assert.equal(await ask(`${POWERSHELL_REPLY}\nReply 'Zoë ☃ 日本'`), "Zoë ☃ 日本");
  const missing = `${POWERSHELL_REPLY}\n[IO.File]::ReadAllText('C:\\Zoë\\日本')\nReply 'It went on'`;
  await assert.rejects(ask(missing), { code: 1, stdout: "", stderr: /Zoë\\日本/ });
  // This process has no window.
  await assert.rejects(ask(opacityScript(process.pid, 0.5)), { code: 1, stderr: "" });
});
