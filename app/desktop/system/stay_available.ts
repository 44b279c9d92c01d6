import { type Bus, connectSessionBus } from "./dbus/bus.ts";
import { type Machine, thisMachine } from "./machine.ts";
import type { TrayIcon } from "./tray.ts";
import { showOnPanel } from "./tray_on_linux.ts";
import { stayOnWindows } from "./tray_on_windows.ts";

/** Gives its end. */
type Stay = (icon: TrayIcon, machine: Machine) => Promise<() => unknown>;

const WAYS: Partial<Record<NodeJS.Platform, Stay>> = { linux: stayOnLinux, win32: stayOnWindows };

/**
 * Shows an icon in the tray and keeps the computer, but not its screen, from falling asleep, until the function that it
 * gives is called, which settles when the icon has gone. Tells `failed` where the system has no way to either.
 */
export function stayAvailable(
  icon: TrayIcon,
  failed: (error: unknown) => void,
  machine: Machine = thisMachine(),
): () => Promise<void> {
  const staying = WAYS[machine.platform]?.(icon, machine);
  staying?.catch(failed);
  return async () => {
    const end = await staying?.catch(() => {});
    await end?.();
  };
}

async function stayOnLinux(icon: TrayIcon, machine: Machine): Promise<() => void> {
  const bus = await connectSessionBus(machine);
  // Both last as long as our connection. A desktop may have one without the other.
  await Promise.allSettled([showOnPanel(bus, icon), keepAwake(bus, icon.title)]);
  return bus.close;
}

/** What GNOME calls the automatic sleep, among all that can be held off. */
const SUSPEND = 4;

async function keepAwake(bus: Bus, reason: string): Promise<void> {
  const gnome = {
    to: "org.gnome.SessionManager",
    path: "/org/gnome/SessionManager",
    api: "org.gnome.SessionManager",
  };
  const others = {
    to: "org.freedesktop.PowerManagement",
    path: "/org/freedesktop/PowerManagement/Inhibit",
    api: "org.freedesktop.PowerManagement.Inhibit",
  };
  const member = "Inhibit";
  await bus
    .call({ ...gnome, member }, "susu", "brassfern", 0, reason, SUSPEND)
    .catch(() => bus.call({ ...others, member }, "ss", "brassfern", reason));
}
