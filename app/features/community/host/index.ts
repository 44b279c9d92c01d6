import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createCommunityLibrary } from "./community_operations.ts";

export function community({ profile, secureStrings, services, headless, built, ...core }: HostCore) {
  const { handlers, close } = createCommunityLibrary({
    profile,
    secureStrings,
    headless,
    onBrowser(browser) {
      browser.onPageCrash(core.pageCrashed);
      core.window.accompany(browser);
    },
    endpoint: services.communityLibrary,
    sites: services,
    threadScript: built("community_library.js"),
  });
  return { handlers: [handlers], hold: close } satisfies HostFeature;
}
