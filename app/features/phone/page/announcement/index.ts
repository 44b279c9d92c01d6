/** News of the phone's app: once at a start by itself, until the user wants no more of it, and whenever he asks. */

import { attempt } from "../../../../page/attempt.ts";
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
    // Offered once it is loaded: it opens at the moment that is found for it, not over what he has begun since.
    void attempt("phone announcement failed", offer, console.warn);

    async function offer(): Promise<void> {
      const { showMobileAnnounceModal } = await bring();
      // He may have asked for it meanwhile, or closed it for good.
      const show = () => isSeen || isMobileAnnounceDismissed() || showMobileAnnounceModal();
      offerNotice({ kind: "phone", show });
    }
  },
};
