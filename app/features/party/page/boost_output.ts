/** What became of a run over several players, line by line. The player reads the outcome beside his button. */

import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";

const { boostOutput } = elementGroup({ boostOutput: "pre" });

/** In the classic layout it has a panel of its own, which is there once it has something to say. */
const panel = () => boostOutput.closest<HTMLElement>('[data-zorv-panel="boost-result"]');

export function showRun(lines: readonly string[]): void {
  setOutput(boostOutput, lines.join("\n"));
  const own = panel();
  if (own) own.hidden = false;
  boostOutput.scrollTop = boostOutput.scrollHeight;
}

export function wireRunOutput(): void {
  const own = panel();
  if (own) own.hidden = true;
}
