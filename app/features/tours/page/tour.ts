/** A tour shows one thing after the other. Only its card is its own: the page stays in use, and so do all keys. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { attempt } from "../../../page/attempt.ts";
import { finderState } from "../../../page/finder/finder.ts";
import { noteLed, putNoticeOff } from "../../../page/notices/notices.ts";
import { tabState } from "../../../page/tabs.ts";
import { HOME } from "../../../page/workspace/navigation.ts";
import { openPage } from "../../../page/workspace/workspace.ts";
import { card, drawCard, sdkNote } from "./card.ts";
import { forgetTours, isOptOutChosen, isTourDue, loadOptOut, saveOptOut } from "./opt_out.ts";
import { pointAt, stopPointing } from "./spotlight.ts";
import type { Tour, TourStep } from "./steps/step.ts";
import { applyRemoteCopy, tours } from "./steps/tours.ts";

interface Place {
  tour: Tour;
  step: number;
  /** The player has chosen it in the app tour, and returns there. */
  isChosen: boolean;
  /** Tours have led him away from where he was; he chooses them at Home. */
  isElsewhere?: boolean;
}

const appTour = tours.get("main") as Tour;

let place: Place | undefined;
let wasStarted = false;

const isReady = Promise.all([
  attempt("walkthrough settings could not be read", loadOptOut, console.warn),
  applyRemoteCopy(),
]);
zorv.onDataCatalogRefreshed(applyRemoteCopy);

const stepAt = ({ tour, step }: Place): TourStep => tour.steps[step] as TourStep;

function wayOut(now: Place): string {
  if (stepAt(now).type === "choices") return "I'm done";
  return now.isChosen ? "Back to chooser" : "Skip";
}

function draw(now: Place, notes: readonly string[] = []): void {
  const optOut = now.tour === appTour ? { isOptedOut: isOptOutChosen() } : {};
  drawCard(
    { ...now, ...optOut, notes, wayOut: wayOut(now) },
    {
      go: (step) => show({ ...now, step, isElsewhere: true }),
      leave: (how) => leave(now, how),
      // At once: whoever has had enough may close the window next.
      optOut: saveOptOut,
    },
  );
}

/** Those that a step has opened, and the one from which the tour was started. */
function closeMenus(): void {
  const menus = ".app-header details, .zorv-panels-menu";
  for (const menu of document.querySelectorAll<HTMLDetailsElement>(menus)) menu.open = false;
}

function show(next: Place): void {
  const focused = document.activeElement;
  const step = stepAt(next);
  if (place) stepAt(place).preview?.(false);
  place = next;
  wasStarted = true;
  closeMenus();
  step.preview?.(true);
  draw(next);
  if (!card.open) card.show();
  if (step.type === "choices") openPage(HOME.tab);
  pointAt(step, card);
  // A page that opens takes the focus.
  const usual = card.querySelector<HTMLElement>("#walkthroughChoices button, #walkthroughNextBtn");
  const kept = card.contains(focused) && focused?.matches(":enabled") ? (focused as HTMLElement) : usual;
  (kept ?? card).focus({ preventScroll: true });
  if (step.sdk) void tellOfSdk(next);
}

async function tellOfSdk(asked: Place): Promise<void> {
  const found = await zorv.detectSdkMods().catch(() => undefined);
  if (place === asked) draw(asked, sdkNote(found));
}

const openChooser = (): void =>
  show({ tour: appTour, step: appTour.steps.length - 1, isChosen: false, isElsewhere: true });

function leave({ tour, isChosen, isElsewhere }: Place, how: "finished" | "skipped"): void {
  stopPointing();
  if (isChosen) {
    appendActivity(`${tour.label} ${how} — back to chooser.`);
    openChooser();
    return;
  }
  if (place) stepAt(place).preview?.(false);
  place = undefined;
  closeMenus();
  card.close();
  appendActivity(`${tour === appTour ? "App walkthrough" : tour.label} ${how}.`);
  if (tour !== appTour) return;
  if (isElsewhere) noteLed();
  void saveOptOut(isOptOutChosen());
}

/** No name leads to the choice of them all. */
export async function startTour(name: string, isChosen = false): Promise<void> {
  await isReady;
  const tour = tours.get(name);
  if (!tour) {
    if (name) appendActivity(`No walkthrough for tab "${name}" yet.`);
    else openChooser();
    return;
  }
  // The app tour ends here.
  if (isChosen) void saveOptOut(isOptOutChosen());
  appendActivity(tour.started);
  show({ tour, step: 0, isChosen });
}

/**
 * Opens by itself, unless the player has had enough of it, or has already found a way of his own, be it to the tours.
 * Other notices wait for as long as its card is there.
 */
export async function offerAppTour(): Promise<boolean> {
  await isReady;
  const hasOwnWay = wasStarted || tabState.activeTab || finderState.finderNavigated;
  if (!isTourDue() || hasOwnWay) return false;
  show({ tour: appTour, step: 0, isChosen: false });
  return true;
}

export async function startAnew(): Promise<void> {
  await isReady;
  forgetTours();
  putNoticeOff();
  await startTour("main");
}
