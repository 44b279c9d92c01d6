import { windowOperations } from "../../shared/window.ts";
import { handlersOf } from "../operation_registry.ts";
import { clampWindowOpacity } from "./window_state.ts";

export interface WindowControl {
  /** Undefined when no window is open. */
  opacity(): number | undefined;
  setOpacity(value: number): Promise<void>;
  /** False when it could not be saved. */
  save(): Promise<boolean>;
  /** Brings the caller's window to the front; false when the caller has none on the screen. */
  focus(senderId: number | string): Promise<boolean>;
  freeMemory(): Promise<void>;
}

// In floating point 0.575 × 100 falls just short of 57.5, which is to round up.
const percentage = (fraction: number): number => Math.round(fraction * 100 + 1e-9);

export const windowHandlers = (window: WindowControl) =>
  handlersOf(windowOperations, {
    freeMemory: () => window.freeMemory(),
    getWindowSettings: () => ({ ok: true, opacity: clampWindowOpacity(window.opacity()) }),

    async focusMainWindow({ mobile, sender }) {
      const focused = !mobile && (await window.focus(sender.id).catch(() => false));
      return focused ? { ok: true } : { ok: false, message: "No interactive requesting window." };
    },

    async setWindowOpacity(_context, value) {
      const opacity = clampWindowOpacity(value);
      await window.setOpacity(opacity);
      const message = (await window.save())
        ? `App opacity saved at ${percentage(opacity)}%.`
        : `App opacity is ${percentage(opacity)}% for now; it could not be saved.`;
      return { ok: true, opacity, message };
    },
  });
