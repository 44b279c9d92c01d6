/**
 * Some games lie where only an administrator may write. Windows asks the user, and a second PowerShell then writes the
 * files. Any program of the user could replace what we lay ready for it, so it runs and writes nothing that doesn't have
 * the digest that it was told.
 */

import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { join } from "node:path";
import { POWERSHELL_REPLY, powershell } from "../../../../desktop/system/commands.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { PRODUCT_NAME } from "../../../../host/launch/product_identity.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import type { GameMachine } from "../game_machine.ts";

interface NewFile {
  path: string;
  contents: Uint8Array;
  /** What it may replace. */
  before: Uint8Array | undefined;
}

interface Copy {
  from: string;
  to: string;
  sha256: string;
  /** The digest of what stands there; empty for nothing. */
  before: string;
}

const DIGEST_OF = (bytes: string): string =>
  `[BitConverter]::ToString([Security.Cryptography.SHA256]::Create().ComputeHash(${bytes})).Replace('-', '')`;

/** Never longer than Windows lets the start of an elevated program be: the rest stands in the file that it runs. */
export const runChecked = (script: string, digest: string): string => `$ErrorActionPreference = 'Stop'
$b = [IO.File]::ReadAllBytes(${quoted(script)})
if (${DIGEST_OF("$b")} -ne '${digest}') { exit 1 }
& ([ScriptBlock]::Create([Text.Encoding]::UTF8.GetString($b)))`;

/** PowerShell takes typographic quotes for plain ones. */
export const quoted = (text: string): string => `'${text.replace(/['\u2018-\u201b]/g, "$&$&")}'`;

/**
 * The paths travel encoded: nothing in them can become a command. While Windows waited for the user, other programs may
 * have written there, and then nothing is replaced. No file takes its place before all of them are there. A virus scanner
 * may have any of them open for a moment.
 */
const copyScript = (files: readonly Copy[]): string =>
  `$ErrorActionPreference = 'Stop'
function OnceFree($use) {
  for ($pause = 10; ; $pause *= 2) {
    try { return & $use } catch {
      if ($pause -gt 2000) { throw }
      Start-Sleep -Milliseconds $pause
    }
  }
}
$list = '${Buffer.from(JSON.stringify(files)).toString("base64")}'
$files = ConvertFrom-Json ([Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($list)))
try {
  foreach ($file in $files) {
    $before = ''
    if ([IO.File]::Exists($file.to)) {
      $bytes = OnceFree { , [IO.File]::ReadAllBytes($file.to) }
      $before = ${DIGEST_OF("$bytes")}
    }
    if ($before -ne $file.before) { throw 'A file has changed.' }
    $bytes = OnceFree { , [IO.File]::ReadAllBytes($file.from) }
    if (${DIGEST_OF("$bytes")} -ne $file.sha256) { throw 'A file has changed.' }
    [void][IO.Directory]::CreateDirectory([IO.Path]::GetDirectoryName($file.to))
    [IO.File]::WriteAllBytes($file.to + '.zorv-new', $bytes)
  }
  foreach ($file in $files) {
    $new = $file.to + '.zorv-new'
    OnceFree {
      if (-not [IO.File]::Exists($new)) { return }
      if ([IO.File]::Exists($file.to)) { [IO.File]::Replace($new, $file.to, [NullString]::Value) }
      else { [IO.File]::Move($new, $file.to) }
    }
  }
}
finally {
  foreach ($file in $files) {
    $new = $file.to + '.zorv-new'
    if ([IO.File]::Exists($new)) { [IO.File]::Delete($new) }
  }
}`;

export async function writeAsAdministrator(
  files: readonly NewFile[],
  stagingFolder: string,
  machine: GameMachine,
): Promise<void> {
  await mkdir(stagingFolder, { recursive: true });
  const folder = await mkdtemp(join(stagingFolder, "elevated-"));
  try {
    const copies: Copy[] = [];
    for (const [at, { path, contents, before }] of files.entries()) {
      const from = join(folder, `${at}`);
      await writeFileWhole(from, contents);
      copies.push({
        from,
        to: path,
        sha256: await sha256(contents),
        before: before ? await sha256(before) : "",
      });
    }
    const text = copyScript(copies);
    const script = join(folder, "copy.ps1");
    await writeFileWhole(script, text);
    await askUser(runChecked(script, await sha256(text)), machine);
  } finally {
    // A virus scanner may still read along: that undoes nothing of what was written.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}

/**
 * Whether all went well shows in the game's folder: an elevated program tells us nothing. Asked for the window in which
 * the user has just clicked, Windows asks him at once; otherwise its question would only flash in the taskbar.
 */
async function askUser(script: string, machine: GameMachine): Promise<void> {
  const { file, args } = powershell(script, machine);
  const start = `${POWERSHELL_REPLY}
$start = New-Object Diagnostics.ProcessStartInfo ${quoted(file)}, '${args.join(" ")}'
$start.Verb = 'runas'
$start.WindowStyle = 'Hidden'
$start.ErrorDialog = $true
Get-Process | Where-Object { $_.MainWindowTitle -eq ${quoted(PRODUCT_NAME)} } |
  ForEach-Object { $start.ErrorDialogParentHandle = $_.MainWindowHandle }
[Diagnostics.Process]::Start($start).WaitForExit()`;
  try {
    await machine.run(powershell(start, machine));
  } catch (error) {
    const said = (error as { stderr?: string }).stderr?.trim().split("\n")[0];
    throw new Error(`Only an administrator may write into this game's folder. ${said || messageOf(error)}`);
  }
}
