import { setOutput } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import { stateSlice } from "../state.ts";

const LINES_KEPT = 250;

/** A long job fills the log: drawn with each line, it would slow down everything else. */
const REDRAW_MS = 100;

const activityEls = elementGroup({ activityOutput: "pre" });

export const activityState = stateSlice({
  /** Oldest first. */
  activity: [] as string[],
  activityFlushTimer: null as number | null,
});

export function appendActivity(message: unknown): void {
  const { activity } = activityState;
  activity.push(`[${new Date().toLocaleTimeString()}] ${message}`);
  if (activity.length > LINES_KEPT) activity.shift();
  activityState.activityFlushTimer ??= window.setTimeout(drawActivity, REDRAW_MS);
}

function drawActivity(): void {
  activityState.activityFlushTimer = null;
  setOutput(activityEls.activityOutput, activityState.activity.join("\n") || "Activity starts here.");
}

export function clearActivity(): void {
  activityState.activity = [];
  drawActivity();
}
