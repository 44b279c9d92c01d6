import { forPageAndPhone, type HostResult, type PageMethods } from "./page_api.ts";

interface WindowSettings extends HostResult {
  /** A fraction from 0.35 to 1. */
  opacity: number;
}

export const windowOperations = {
  getWindowSettings: forPageAndPhone<[], WindowSettings>(),
  focusMainWindow: forPageAndPhone<[], HostResult>(),
  setWindowOpacity: forPageAndPhone<[opacity: number], WindowSettings>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof windowOperations> {}
}
