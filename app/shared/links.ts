import { forPageAndPhone, type PageMethods } from "./page_api.ts";

export const linkOperations = {
  /** Shows a web address in the user's own browser; false for anything that is no web address. */
  openExternal: forPageAndPhone<[url: string], boolean>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof linkOperations> {}
}
