/** Below the panel's buttons: how the run goes, or went. */

import { html, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import type { MissionEntry, MissionJob } from "../shared/index.ts";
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

export function showJob(name: Operation, job: MissionJob): void {
  missionTools.told = { name, id: job.id };
  const { id, missions } = missionTools.begun;
  const report = reportOf(job, job.id && job.id === id ? missions : []);
  draw(report, job.state !== "running");
  showUnavailable(report.unavailable);
}

/** After a click: on a small window, what it brings about may stand below the edge. */
export const bringRunInSight = (): void => missionRun.scrollIntoView({ block: "nearest" });

export function showUnavailable(missions: readonly MissionEntry[]): void {
  missionUnavailable.hidden = missions.length === 0;
  render(
    missions.map((mission) => html`<li>${titleOf(mission)}</li>`),
    missionUnavailableList,
  );
}

/** The buttons stand between how it goes and what is left: there, nothing moves them. */
function draw(report: Report, hasEnded: boolean): void {
  render(outcomeOf(report), missionOutput);
  render(detailsOf(report, hasEnded), missionRunDetails);
}
