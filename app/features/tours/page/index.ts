/** Tours of the application. All of them come once one is wanted. */

import { onClick } from "../../../page/controls/clicks.ts";
import { offerNotice } from "../../../page/notices/notices.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { runBootSplash } from "../../../page/welcome/welcome.ts";

const bring = () => import("./tour.ts");

export const tours: PageFeature = {
  name: "tours",
  wire() {
    onClick("[data-tour]", async (button) =>
      (await bring()).startTour(button.dataset.tour ?? "", button.closest("#walkthroughChoices") !== null),
    );
    offerNotice({ kind: "tour", show: async () => (await bring()).offerAppTour() });
    // The host calls it when it was started for a tour.
    Object.assign(window, {
      async zorvResetTutorials() {
        await runBootSplash();
        await (await bring()).startAnew();
      },
    });
  },
};
