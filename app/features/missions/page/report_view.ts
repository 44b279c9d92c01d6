/** Below the panel's buttons: how the run goes, or went. */

import { html, nothing, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import type { MissionJob } from "../shared/index.ts";
import { titleOf } from "./catalog_rules.ts";
import type { Operation } from "./control_states.ts";
import { missionTools } from "./panel_state.ts";
import { detailsOf, outcomeOf } from "./report_parts.ts";
import { type Report, reportOf } from "./report_rules.ts";

const { missionRun, missionOutput, missionRunDetails, missionUnavailable, missionUnavailableList } =
  elementGroup({
    missionRun: "section",
    missionOutput: "div",
    missionRunDetails: "div",
    missionUnavailable: "section",
    missionUnavailableList: "ul",
  });

/** It has gone well, and leaves the player nothing to do. */
let isDone = false;

export function showJob(name: Operation, job: MissionJob): void {
  missionTools.told = { name, id: job.id, isOld: false };
  const { id, missions } = missionTools.begun;
  const report = reportOf(job, job.id && job.id === id ? missions : []);
  isDone = report.kind === "ok";
  draw(report, job.state !== "running");
  showUnavailable({ ofRun: report.unavailable });
}

/** Whoever turns to something else would take it for what comes of that. */
export function forgetResult(): void {
  if (!isDone) return;
  render(nothing, missionOutput);
  render(nothing, missionRunDetails);
  showUnavailable({ ofRun: [] });
}

/** After a click: on a small window, what it brings about may stand below the edge. */
export const bringRunInSight = (): void => missionRun.scrollIntoView({ block: "nearest" });

/** Those of the run stay for as long as its result does, whatever is chosen meanwhile. */
export function showUnavailable(news: Partial<typeof missionTools.unavailable>): void {
  Object.assign(missionTools.unavailable, news);
  const { ofRun, ofChoice } = missionTools.unavailable;
  const titles = new Set([...ofRun, ...ofChoice].map(titleOf));
  missionUnavailable.hidden = titles.size === 0;
  render(
    Array.from(titles, (title) => html`<li>${title}</li>`),
    missionUnavailableList,
  );
}

/** The buttons stand between how it goes and what is left: there, nothing moves them. */
function draw(report: Report, hasEnded: boolean): void {
  render(outcomeOf(report, hasEnded), missionOutput);
  render(detailsOf(report, hasEnded), missionRunDetails);
}
