/** What became of a run over several players, line by line. A single command is told beside its button. */

import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { partyState } from "./party_state.ts";

const { boostOutput } = elementGroup({ boostOutput: "pre" });

function show(text: string): void {
  setOutput(boostOutput, text);
  const panel = boostOutput.closest<HTMLElement>(".panel");
  if (panel) panel.hidden = !text;
  // Without a text there is nothing to scroll, and at the start the question would cost a layout of its own.
  if (text) boostOutput.scrollTop = boostOutput.scrollHeight;
}

export const showRun = (lines: readonly string[]): void => show(lines.join("\n"));

/** On another page it would be an answer to nothing. */
export function wireRunOutput(): void {
  onTabShown(() => partyState.scopedRunActive || show(""));
  show("");
}
