import { setTimeout as delay } from "node:timers/promises";
import type { Machine } from "./machine.ts";
import { connectX11 } from "./x11_client.ts";

/** A window of its own takes a program some time. */
const LOOKS = 50;
const PAUSE_MS = 100;

/**
 * Keeps the window of a program that has just started above the one that the user is in, as a dialog of that one. Not
 * every program can be told to: behind the window nobody would find it, and what waits for it would seem to do nothing.
 */
export async function keepAbove(pid: number | undefined, machine: Machine): Promise<void> {
  // Without a number, any window that doesn't tell its own would be taken for the dialog.
  if (machine.platform !== "linux" || !machine.env.DISPLAY || !pid) return;
  const display = await connectX11(machine);
  try {
    const windowList = await display.atom("_NET_CLIENT_LIST");
    const processId = await display.atom("_NET_WM_PID");
    const owner = await display.atom("WM_TRANSIENT_FOR");
    const [active] = await display.values(display.root, await display.atom("_NET_ACTIVE_WINDOW"));
    for (let look = 0; active && look < LOOKS; look++) {
      for (const window of await display.values(display.root, windowList)) {
        if ((await display.values(window, processId))[0] !== pid) continue;
        display.setValue(window, owner, active, "window");
        // Once it answers, it has heard that as well.
        await display.values(window, owner);
        return;
      }
      await delay(PAUSE_MS);
    }
  } finally {
    display.close();
  }
}
