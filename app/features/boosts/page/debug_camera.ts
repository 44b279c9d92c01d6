import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import type { ActionResult } from "../../../page/actions/run_action.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { elementGroup } from "../../../page/elements.ts";
import { getFloat } from "../../../page/fields.ts";
import { copyText } from "../../../page/lines.ts";
import { actionSucceeded, unwrapActionData } from "../../../page/replies.ts";
import type { StatusView } from "../../../page/status_views.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { showGameNumber, showSentNumber } from "./game_number.ts";
import { runWithLine } from "./run_with_line.ts";

const { debugCamSpeed, debugCamDistance, debugCamStatus } = elementGroup({
  debugCamSpeed: "input",
  debugCamDistance: "input",
  debugCamStatus: "p",
});

/** Takes a status or a command's reply: both may tell of the camera. */
export function applyDebugCamFromStatus(told: unknown): void {
  const { speed, distance } = recordOf(recordOf(told).debug_cam);
  showGameNumber(debugCamSpeed, speed);
  showGameNumber(debugCamDistance, distance);
}

export const debugCamera: StatusView = { name: "debugCamera", show: applyDebugCamFromStatus };

export const debugCamSpeedPayload = (): Payload => ({
  debug_cam_speed: getFloat(debugCamSpeed, { min: 0.05, max: 50, fallback: 1 }),
});

export const debugCamDistancePayload = (): Payload => ({
  debug_cam_distance: getFloat(debugCamDistance, { min: 0, max: 20_000, fallback: 0 }),
});

export async function runDebugCamAction(action: string, payload: Payload = {}): Promise<ActionResult> {
  showSentNumber(debugCamSpeed, payload.debug_cam_speed);
  showSentNumber(debugCamDistance, payload.debug_cam_distance);
  const result = await runWithLine(debugCamStatus, action, payload, applyDebugCamFromStatus);
  const { text } = recordOf(unwrapActionData(result));
  if (action === "debug_cam_copy_location" && actionSucceeded(result) && text) {
    await copyText(text, debugCamStatus, "Location");
  }
  return result;
}

const speedPreset = (speed: number): ActionButton => ({
  button: `#debugCamSpeed${speed}xBtn`,
  action: "debug_cam_set_speed",
  payload: () => ({ debug_cam_speed: speed }),
  route: runDebugCamAction,
});

export const debugCameraButtons: readonly ActionButton[] = [
  {
    button: "#debugCamSpeedApplyBtn",
    action: "debug_cam_set_speed",
    payload: debugCamSpeedPayload,
    route: runDebugCamAction,
  },
  {
    button: "#debugCamDistanceApplyBtn",
    action: "debug_cam_set_distance",
    payload: debugCamDistancePayload,
    route: runDebugCamAction,
  },
  { button: "#debugCamCopyLocBtn", action: "debug_cam_copy_location", route: runDebugCamAction },
  ...[1, 5, 10].map(speedPreset),
];

export function wireDebugCamera(): void {
  wireActionButtons(debugCameraButtons);
}
