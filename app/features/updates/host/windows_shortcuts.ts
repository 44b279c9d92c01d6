import { askPowershell, POWERSHELL_REPLY } from "../../../desktop/system/commands.ts";
import { type Machine, thisMachine } from "../../../desktop/system/machine.ts";

/** What of a shortcut tells where it leads. */
export interface ShortcutFields {
  target: string;
  folder: string;
  icon: string;
}

export interface ShortcutShell {
  read(shortcut: string): Promise<ShortcutFields>;
  /** Leaves everything else of it as it is; tells whether Windows has taken it. */
  update(shortcut: string, fields: ShortcutFields): Promise<boolean>;
}

/** The older way, by WScript.Shell, fails for names that the system's code page lacks. */
const OPEN = `${POWERSHELL_REPLY}
$path = $env:ZORV_SHORTCUT
$folder = (New-Object -ComObject Shell.Application).NameSpace([IO.Path]::GetDirectoryName($path))
$link = $folder.ParseName([IO.Path]::GetFileName($path)).GetLink
$icon = ''
$number = $link.GetIconLocation([ref]$icon)`;

const READ = `${OPEN}
Reply (ConvertTo-Json @{ target = $link.Path; folder = $link.WorkingDirectory; icon = $icon })`;

const UPDATE = `${OPEN}
$fields = ConvertFrom-Json $env:ZORV_SHORTCUT_FIELDS
$link.Path = $fields.target
$link.WorkingDirectory = $fields.folder
if ($fields.icon -ne $icon) { $link.SetIconLocation($fields.icon, $number) }
$link.Save()`;

export function windowsShortcuts({ env }: Pick<Machine, "env"> = thisMachine()): ShortcutShell {
  const ask = (script: string, shortcut: string, more = {}) =>
    askPowershell(script, { env: { ...env, ZORV_SHORTCUT: shortcut, ...more } });
  return {
    read: async (shortcut) => JSON.parse(await ask(READ, shortcut)),
    update: (shortcut, fields) =>
      ask(UPDATE, shortcut, { ZORV_SHORTCUT_FIELDS: JSON.stringify(fields) }).then(
        () => true,
        () => false,
      ),
  };
}
