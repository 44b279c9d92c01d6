/** Below the panel's buttons: how the run goes, or went. */

import { html, nothing, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import type { MissionEntry, MissionJob } from "../shared/index.ts";
import { titleOf } from "./catalog_rules.ts";
import { type Report, type ReportLine, reportOf } from "./report_rules.ts";

const { missionRun, missionOutput, missionRunDetails, missionUnavailable, missionUnavailableList } =
  elementGroup({
    missionRun: "section",
    missionOutput: "div",
    missionRunDetails: "div",
    missionUnavailable: "section",
    missionUnavailableList: "ul",
  });

export function showJob(job: MissionJob): void {
  const report = reportOf(job);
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
function draw({ text, isData, kind, progress, notes, lists }: Report, hasEnded: boolean): void {
  render(
    html`
      <p class="line ${kind}" role="status" ?data-i18n-skip=${isData}>${text}</p>
      ${progress ? progressOf(progress) : nothing}
    `,
    missionOutput,
  );
  render(
    html`
      ${lists.map(
        ({ title, lines }) => html`<details ?open=${hasEnded}>
          <summary><span>${title}</span> <span>${lines.length}</span></summary>
          <ul class="mission-entries">${lines.map(lineOf)}</ul>
        </details>`,
      )}
      ${notes.map((note) => html`<p class="quiet">${note}</p>`)}
    `,
    missionRunDetails,
  );
}

const progressOf = ({ done, total, unit }: NonNullable<Report["progress"]>) => html`
  <progress max=${total} value=${done} aria-label="Mission progress"></progress>
  <p class="quiet">${`${done} / ${total} ${unit} verified in this lobby.`}</p>`;

const lineOf = ({ title, state, reason, without }: ReportLine) => html`<li>
  <span data-i18n-skip>${title}</span>
  ${state ? html`<span class="quiet">${state}</span>` : nothing}
  ${reason ? html`<span class="quiet" data-i18n-skip>${reason}</span>` : nothing}
  ${without ? html`<span class="quiet">${`players without access: ${without}`}</span>` : nothing}
</li>`;
