import type { PageFeature } from "../../../page/page_feature.ts";
import { challengeList, wireChallengeList } from "./challenge_list.ts";
import { challengeJob, challengeRun, wireChallengeRun } from "./challenge_run.ts";

export const challenges: PageFeature = {
  name: "challenges",
  wire() {
    wireChallengeList();
    wireChallengeRun();
  },
  statusViews: [challengeList, challengeRun],
  jobs: [challengeJob],
};
