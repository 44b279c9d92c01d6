import { appendActivity } from "../../../../page/activity/activity_log.ts";
import { attempt } from "../../../../page/attempt.ts";
import { applyTutorialCopyOverlay } from "../../../data_catalogs/shared/index.ts";
import { appTour, layoutTour } from "./app_tour.ts";
import { afkTour, quickMenuTour } from "./game_tours.ts";
import { pageTours } from "./page_tours.ts";
import { inLayout, type Tour, type TourStep } from "./step.ts";

/** Downloaded words know these by their names, and their steps by their places. */
const namedSteps: Readonly<Record<string, TourStep[]>> = {
  main: appTour,
  layout: layoutTour,
  "quick-menu-setup": quickMenuTour,
  afk: afkTour,
};

const named = (label: string, started: string, steps: TourStep[]): Tour => ({
  label,
  started: `${started} walkthrough started.`,
  steps,
});

/** By what markup has for them: `data-tour="afk"`. */
export const tours: ReadonlyMap<string, Tour> = new Map([
  ["main", named("App tour", "App", appTour)],
  ["layout", named("Layout editor", "Layout editor", layoutTour)],
  ["quick-menu-setup", named("Quick Menu setup", "Quick Menu setup", quickMenuTour)],
  // The tab of that menu has no other.
  ["quick-menu", named("Quick Menu setup", "Quick Menu setup", quickMenuTour)],
  ["afk", named("AFK Lobby", "AFK Lobby", afkTour)],
  ...pageTours.map(({ tab, label, steps }): [string, Tour] => [
    tab,
    { label: `${label} tips`, started: `Tab walkthrough: ${tab}`, steps },
  ]),
]);

/** Raised when steps change their places: older words would come to stand at others. */
const REVISION = 2;

/** Words that came with the newest data, in place of those that the application has shipped with. */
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
