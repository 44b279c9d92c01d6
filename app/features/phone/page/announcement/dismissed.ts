import { readStored, store } from "../../../../page/kept/page_storage.ts";

const DISMISSED_KEY = "zorv.mobileAnnounce.dismissed.v2";

export const isMobileAnnounceDismissed = (): boolean => readStored(DISMISSED_KEY) === "1";

export const setMobileAnnounceDismissed = (isDismissed: boolean) =>
  store(DISMISSED_KEY, isDismissed ? "1" : "");
