/** Words of the tours that came with the newest data, in place of those that the application has shipped with. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { attempt } from "../../../page/attempt.ts";
import { applyTutorialCopyOverlay } from "../../data_catalogs/shared/index.ts";
import { inLayout } from "./steps/step.ts";
import { namedSteps } from "./steps/tours.ts";

/** Raised when steps change their places: older words would come to stand at others. */
const REVISION = 2;

export const applyRemoteCopy = (): Promise<void> =>
  attempt(
    "tutorial copy overlay skipped",
    async () => {
      const { ok, data, source } = await zorv.getTutorialCopy();
      if (!ok || data?.layout_revision !== REVISION || data.layout !== inLayout("workspace", "classic"))
        return;
      const count = applyTutorialCopyOverlay(namedSteps, data);
      if (count) appendActivity(`Applied ${count} tutorial copy overlay(s) from ${source || "cache"}.`);
    },
    console.warn,
  );
