import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

/** Whether the app tour opens by itself. */
export interface WalkthroughSettings {
  version: 1;
  /** It was ended at least once. */
  dismissed: boolean;
  /** The application's, when it was ended last. */
  appVersion: string;
  /** Not before the next version. */
  dontShowAgain: boolean;
  /** Empty as long as nothing was saved. */
  updated_at: string;
}

export const walkthroughSettingsOperations = {
  loadWalkthroughSettings: forPageAndPhone<[], StoreReadResult<WalkthroughSettings>>(),
  saveWalkthroughSettings: forPageAndPhone<
    [settings: Omit<WalkthroughSettings, "version" | "updated_at">],
    StoreWriteReply<WalkthroughSettings>
  >(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof walkthroughSettingsOperations> {}
}
