import { forPageAndPhone, forPageOnly, type HostResult, type PageMethods } from "./page_api.ts";

export const linkOperations = {
  /** Shows a web address in the user's own browser; false for anything that is no web address. */
  openExternal: forPageAndPhone<[url: string], boolean>(),
  /** Shows the licenses of all that we bring, in the program that the user reads texts with. */
  openLicenses: forPageOnly<[], HostResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof linkOperations> {}
}
