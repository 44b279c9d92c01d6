import { forPageOnly, type PageMethods } from "./page_api.ts";

export const languageOperations = {
  /** The user has chosen the language in the page. */
  setUserLanguage: forPageOnly<[code: string], void>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof languageOperations> {}
}
