import { setOutput } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import { stateSlice } from "../state.ts";

const LINES_KEPT = 250;

/** A long job fills the log: drawn with each line, it would slow down everything else. */
const REDRAW_MS = 100;

const KEPT = "zorv.activity";

const activityEls = elementGroup({ activityOutput: "pre" });

export const activityState = stateSlice({
  /** Oldest first. */
  activity: JSON.parse(globalThis.sessionStorage?.getItem(KEPT) ?? "[]") as string[],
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

/** Another layout loads the page anew: for whoever reads the log, it is still the same one. */
export function keepActivity(): void {
  if (activityState.activity.length) drawActivity();
  window.addEventListener("pagehide", () =>
    sessionStorage.setItem(KEPT, JSON.stringify(activityState.activity)),
  );
}
