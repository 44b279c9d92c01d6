/** Which run the buttons are for, and which others are still open: nobody goes on with one that he has not seen. */

import { html, nothing, render } from "lit-html";
import { elementGroup } from "../../../page/elements.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { MissionJob } from "../shared/index.ts";
import { titleOf } from "./catalog_rules.ts";
import { type JobName, openRuns, type PanelState, runAtHand } from "./control_states.ts";
import { splitCoverage } from "./selection_rules.ts";

const { missionRunName, missionOpenRuns } = elementGroup({ missionRunName: "p", missionOpenRuns: "ul" });

const kinds: Readonly<Record<JobName, string>> = {
  mission: "Mission run",
  objective: "Objective",
  practice: "Mission replay",
};

/** What it would go on with, where the game lists that. */
function subjectOf({ pending, message }: MissionJob, isSeen: boolean) {
  const [next, ...others] = splitCoverage(recordsOf(pending)).remaining;
  // Of the one that is seen, the game's last word stands right below.
  const subject = next ? titleOf(next) : isSeen ? "" : textOf(message);
  return html`<span data-i18n-skip>${subject}</span>
    ${others.length ? html`<span>${`and ${others.length} more`}</span>` : nothing}`;
}

export function drawOpenRuns(state: PanelState): void {
  const { job: mission, objective, practice, operation } = state;
  const held = { mission, objective, practice };
  const run = runAtHand(state);
  // One that only begins has not said yet what it is about.
  const subject = run && !operation ? subjectOf(held[run], true) : nothing;
  render(run ? html`<strong>${kinds[run]}</strong> ${subject}` : nothing, missionRunName);
  const others = operation ? [] : openRuns(state).filter((name) => name !== run);
  render(
    others.map(
      (name) => html`<li>
        <strong>${kinds[name]}</strong> ${subjectOf(held[name], false)}
        <button class="plain" data-mission-run=${name}>Show this open run</button>
      </li>`,
    ),
    missionOpenRuns,
  );
}
