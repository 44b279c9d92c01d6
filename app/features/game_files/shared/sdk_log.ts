import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

export type SdkLogTail =
  | {
      ok: true;
      path: string;
      lines: string[];
      /** The lines, or a sentence that there are none. */
      text: string;
    }
  | {
      ok: false;
      message: string;
      /** Set when there is a log that could not be read. */
      path?: string;
    };

export const sdkLogOperations = {
  /** The latest lines that speak of our mods or of errors. */
  readSdkLogTail: forPageAndPhone<[options?: { lines?: number }], SdkLogTail>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof sdkLogOperations> {}
}
