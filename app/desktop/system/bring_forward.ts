import { askPowershell } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

/**
 * Brings another process's window of this title to the front. Windows allows that to whom the user has just started, and
 * to what he starts; a window that asks for itself only flashes in the taskbar. Other systems leave it to the window.
 */
export async function bringForward(title: string, machine: Machine = thisMachine()): Promise<void> {
  if (machine.platform !== "win32") return;
  const env = { ...machine.env, ZORV_WINDOW_TITLE: title };
  // Where it fails, the taskbar still has the window.
  await askPowershell(FORWARD_SCRIPT, { env }).catch(() => {});
}

const FORWARD_SCRIPT = `Add-Type -AssemblyName Microsoft.VisualBasic
[Microsoft.VisualBasic.Interaction]::AppActivate($env:ZORV_WINDOW_TITLE)`;
