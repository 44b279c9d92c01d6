import { bridgeState } from "../bridge_state.ts";
import { elementGroup } from "../elements.ts";
import { setOutput } from "../lines.ts";
import { stateSlice } from "../state.ts";

const LINES_KEPT = 250;

/** While items are delivered, their progress fills the log; drawing it each time would slow down other tabs. */
const BUSY_REDRAW_MS = 200;

export const activityEls = elementGroup({ activityOutput: "pre" });

export const activityState = stateSlice({
  /** Oldest first. */
  activity: [] as string[],
  activityFlushTimer: null as number | null,
});

export function appendActivity(message: unknown): void {
  const { activity } = activityState;
  activity.push(`[${new Date().toLocaleTimeString()}] ${message}`);
  if (activity.length > LINES_KEPT) activity.shift();
  activityState.activityFlushTimer ??= window.setTimeout(
    drawActivity,
    bridgeState.serialDeliveryWatch ? BUSY_REDRAW_MS : 0,
  );
}

function drawActivity(): void {
  activityState.activityFlushTimer = null;
  setOutput(activityEls.activityOutput, activityState.activity.join("\n") || "Activity starts here.");
}

export function clearActivity(): void {
  activityState.activity = [];
  drawActivity();
}
