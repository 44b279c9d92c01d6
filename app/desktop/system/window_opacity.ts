import { askPowershell, POWERSHELL_COMPILER } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";
import { connectX11 } from "./x11_client.ts";

type Setter = (browserPid: number, opacity: number, machine: Machine) => Promise<boolean>;

const SETTERS: Partial<Record<NodeJS.Platform, Setter>> = { linux: setOnX11, win32: setOnWindows };

/** What each browser's windows were last asked to be. */
const wanted = new Map<number, number>();
let turn: Promise<unknown> = Promise.resolve();

/**
 * Makes all windows of a browser see-through: 1 is solid. Answers whether it took effect. A slider asks faster
 * than some systems follow, so a wish that a newer one has replaced is dropped.
 */
export function setBrowserOpacity(
  browserPid: number,
  opacity: number,
  machine: Machine = thisMachine(),
): Promise<boolean> {
  wanted.set(browserPid, opacity);
  const result = turn
    .then(
      () => wanted.get(browserPid) === opacity && SETTERS[machine.platform]?.(browserPid, opacity, machine),
    )
    .then(Boolean, () => false);
  turn = result;
  return result;
}

async function setOnX11(browserPid: number, opacity: number, machine: Machine): Promise<boolean> {
  if (!machine.env.DISPLAY) return false;
  const display = await connectX11(machine);
  try {
    const windowList = await display.atom("_NET_CLIENT_LIST");
    const processId = await display.atom("_NET_WM_PID");
    const property = await display.atom("_NET_WM_WINDOW_OPACITY");
    const ofBrowser = async (windows: number[]): Promise<number[]> => {
      const own: number[] = [];
      for (const window of windows) {
        if ((await display.values(window, processId))[0] === browserPid) own.push(window);
      }
      return own;
    };

    let windows = await ofBrowser(await display.values(display.root, windowList));
    // Without a window manager, or before it has taken the window in, the window is a child of the root.
    if (windows.length === 0) windows = await ofBrowser(await display.children(display.root));

    const value = opacity < 1 ? Math.round(opacity * 0xffffffff) : undefined;
    for (const window of windows) display.setValue(window, property, value);
    // Read back: a display says nothing of what went well.
    for (const window of windows) {
      if ((await display.values(window, property))[0] !== value) return false;
    }
    return windows.length > 0;
  } finally {
    display.close();
  }
}

async function setOnWindows(browserPid: number, opacity: number, machine: Machine): Promise<boolean> {
  await askPowershell(opacityScript(browserPid, opacity), machine);
  return true;
}

/** Only numbers come into the script. It fails when no window could be changed. */
export function opacityScript(browserPid: number, opacity: number): string {
  return `${POWERSHELL_COMPILER}
Add-Type -Namespace Zorv -Name Opacity -MemberDefinition @'
delegate bool Visitor(IntPtr window, IntPtr data);
[DllImport("user32.dll")] static extern bool EnumWindows(Visitor visitor, IntPtr data);
[DllImport("user32.dll")] static extern uint GetWindowThreadProcessId(IntPtr window, out uint owner);
[DllImport("user32.dll")] static extern bool IsWindowVisible(IntPtr window);
[DllImport("user32.dll")] static extern int GetWindowLong(IntPtr window, int index);
[DllImport("user32.dll")] static extern int SetWindowLong(IntPtr window, int index, int style);
[DllImport("user32.dll")] static extern bool SetLayeredWindowAttributes(IntPtr window, uint key, byte alpha, uint flags);
const int GWL_EXSTYLE = -20, WS_EX_LAYERED = 0x80000;
const uint LWA_ALPHA = 2;
public static int Set(uint browser, byte alpha) {
  int changed = 0;
  EnumWindows((window, data) => {
    uint owner;
    GetWindowThreadProcessId(window, out owner);
    if (owner != browser || !IsWindowVisible(window)) return true;
    SetWindowLong(window, GWL_EXSTYLE, GetWindowLong(window, GWL_EXSTYLE) | WS_EX_LAYERED);
    if (SetLayeredWindowAttributes(window, 0, alpha, LWA_ALPHA)) changed++;
    return true;
  }, IntPtr.Zero);
  return changed;
}
'@
if ([Zorv.Opacity]::Set(${Math.trunc(browserPid)}, ${Math.round(opacity * 255)}) -eq 0) { exit 1 }`;
}
