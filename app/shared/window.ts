import { forPageAndPhone, forPageOnly, type HostResult, type PageMethods } from "./page_api.ts";

interface WindowSettings extends HostResult {
  /** A fraction from 0.35 to 1. */
  opacity: number;
}

export const windowOperations = {
  getWindowSettings: forPageAndPhone<[], WindowSettings>(),
  focusMainWindow: forPageAndPhone<[], HostResult>(),
  setWindowOpacity: forPageAndPhone<[opacity: number], WindowSettings>(),
  /** The player has left a page: the game has better use for what its pictures take. */
  freeMemory: forPageOnly<[], void>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof windowOperations> {}
}
