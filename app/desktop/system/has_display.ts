import { type Machine, thisMachine } from "./machine.ts";
import { connectX11 } from "./x11_client.ts";

/** Whether a window can still open where this process began: whoever signs out and in again has another display. */
export async function hasDisplay(machine: Machine = thisMachine()): Promise<boolean> {
  if (machine.platform !== "linux" || !machine.env.DISPLAY) return true;
  try {
    (await connectX11(machine)).close();
    return true;
  } catch {
    return false;
  }
}
