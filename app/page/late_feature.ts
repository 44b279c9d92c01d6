/** Features that the start does without. Their code comes when the player opens a tab that has a place for them. */

import type { BridgeStatus } from "../shared/bridge.ts";
import { answerButton } from "./actions/answers.ts";
import { attempt } from "./attempt.ts";
import { loadAnew } from "./closing.ts";
import { spaced, textElement } from "./controls/lines.ts";
import { drawStatus, type StatusView } from "./game/status_views.ts";
import type { PageFeature } from "./page_feature.ts";
import { onTabShown } from "./tabs.ts";

interface LateFeature {
  name: string;
  /** Finds the panels, or parts of panels, that hold its controls. */
  place: string;
  /** Players who open it soon ask the item tools, which may take seconds to start. */
  usesItemTools?: true;
  /** Imports it. What players wait for has to be there from the start, so it brings no jobs. */
  bring(): Promise<Omit<PageFeature, "jobs">>;
}

/** What players do with controls, and the finder for them. */
const USES = ["click", "input", "change", "zorv-reveal"] as const;

/** Everything that has been declared late, to be made ready while the page has nothing else to do. */
const waiting: (() => Promise<unknown>)[] = [];

export const bringLateFeatures = () => Promise.all(waiting.map((prepare) => prepare()));

/** So that a feature opened later is there at once, and its page with all its pictures. */
export function prepareLateFeatures(): void {
  requestIdleCallback(() => {
    for (const picture of document.querySelectorAll<HTMLImageElement>("img[loading=lazy]")) {
      picture.loading = "eager";
    }
    return bringLateFeatures();
  });
}

export function late({ name, place, usesItemTools, bring }: LateFeature): PageFeature {
  const status = newestStatus(`late ${name}`);
  let opening: Promise<void> | undefined;
  let uses: Event[] = [];

  /** Nothing is bound to the control yet, so what the player did waits until something is. */
  const hold = (event: Event): void => {
    if (!(event.target instanceof Element && event.target.closest(place))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    uses.push(event);
    void open();
  };
  const release = (): void => {
    for (const use of USES) window.removeEventListener(use, hold, true);
    const held = uses;
    uses = [];
    for (const event of held) event.target?.dispatchEvent(copyOf(event));
  };

  const open = (): Promise<void> => {
    opening ??= start();
    return opening;
  };
  async function start(): Promise<void> {
    for (const use of USES) window.addEventListener(use, hold, true);
    try {
      const { wire, load, statusViews = [] } = await bring();
      tellMissing(place, false);
      await attempt(`${name} failed`, wire, console.warn);
      release();
      await attempt(`${name} could not load what was saved`, () => load?.());
      status.showIn(statusViews);
    } catch (error) {
      console.error(`[ZORV] ${name} could not be brought:`, error);
      tellMissing(place, true);
      release();
      // The next time that it is opened it gets another try.
      opening = undefined;
    }
  }

  const isIn = (tab: string): boolean => document.querySelector(`${tab} :is(${place})`) !== null;
  // A file that is missing is told of to whoever opens the feature.
  waiting.push(() => (globalThis.document && isIn(".tab-panel.active") ? open() : bring().catch(() => {})));

  return {
    name,
    wire() {
      for (const use of USES) window.addEventListener(use, hold, true);
      onTabShown((tab) => {
        if (!isIn(`#tab-${tab}`)) return;
        if (usesItemTools) void zorv.prepareItemTools();
        return open();
      });
    },
    statusViews: [status.view],
  };
}

const copyOf = (event: Event): Event => new (event.constructor as typeof Event)(event.type, event);

function tellMissing(place: string, isMissing: boolean): void {
  for (const home of document.querySelectorAll(place)) {
    home.querySelector(":scope > .late-missing")?.remove();
    if (!isMissing) continue;
    const line = document.createElement("p");
    line.className = "late-missing bad";
    line.role = "alert";
    const text =
      "This tool could not be loaded. If loading the page again does not help, install the application again.";
    // Some browsers never look again for a file that was missing once.
    const loadPage = answerButton("Load the page again", () =>
      loadAnew({ title: "Load the page again?", confirm: "Load the page again" }),
    );
    line.append(...spaced([textElement("span", text), loadPage]));
    home.append(line);
  }
}

/** Hears of each status from the start on, and keeps the newest one for views that come later. */
export function newestStatus(name: string) {
  let newest: BridgeStatus | null | undefined;
  let views: readonly StatusView[] = [];
  const take = (status: BridgeStatus | null): void => {
    newest = status;
    drawStatus(views, status);
  };
  const view: StatusView = { name, show: take, clear: () => take(null) };
  return {
    view,
    showIn(late: readonly StatusView[]): void {
      views = late;
      if (newest !== undefined) drawStatus(views, newest);
    },
  };
}
