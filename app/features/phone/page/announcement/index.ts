/** News of the phone's app: once at a start by itself, until the user wants no more of it, and whenever he asks. */

import { onClick } from "../../../../page/controls/clicks.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { readStored, store } from "../../../../page/kept/page_storage.ts";
import { offerNotice } from "../../../../page/notices/notices.ts";
import type { PageFeature } from "../../../../page/page_feature.ts";
import { switchTab } from "../../../../page/tabs.ts";
import { isMobileAnnounceDismissed } from "./dismissed.ts";

const NOTICE_HIDDEN_KEY = "zorv.boostMobileNotice.dismissed.v1";

const { boostMobileNotice } = elementGroup({ boostMobileNotice: "aside?" });

/** In the classic layout, the page for pairing is easily overlooked. */
function wireBoostNotice(): void {
  if (!boostMobileNotice) return;
  boostMobileNotice.hidden = readStored(NOTICE_HIDDEN_KEY) === "1";
  onClick("#boostMobileGatewayBtn", () => switchTab("mobile-gateway"));
  onClick("#boostMobileHideBtn", () => {
    store(NOTICE_HIDDEN_KEY, "1");
    boostMobileNotice.hidden = true;
  });
}

const bring = () => import("./announcement.ts");

export const phoneAnnouncement: PageFeature = {
  name: "phone announcement",
  wire() {
    wireBoostNotice();
    let isSeen = false;
    onClick("[data-mobile-app]", async () => {
      isSeen = true;
      await (await bring()).showMobileAnnounceModal();
    });
    if (isMobileAnnounceDismissed()) return;
    offerNotice({
      kind: "phone",
      // He may have asked for it meanwhile, or closed it for good.
      show: async () => isSeen || isMobileAnnounceDismissed() || (await bring()).showMobileAnnounceModal(),
    });
  },
};
