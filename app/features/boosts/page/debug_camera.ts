import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { lineBeside } from "../../../page/actions/answer_place.ts";
import { type Route, sentWith, toGame } from "../../../page/actions/command.ts";
import { getFloat } from "../../../page/controls/fields.ts";
import { copyText } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { actionSucceeded, unwrapActionData } from "../../../page/game/replies.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { showGameNumber, showSentNumber } from "./game_number.ts";

const { debugCamSpeed, debugCamDistance, debugCamCopyLocBtn } = elementGroup({
  debugCamSpeed: "input",
  debugCamDistance: "input",
  debugCamCopyLocBtn: "button",
});

/** Takes a status or a command's reply: both may tell of the camera. */
export function applyDebugCamFromStatus(told: unknown): void {
  const { speed, distance } = recordOf(recordOf(told).debug_cam);
  showGameNumber(debugCamSpeed, speed);
  showGameNumber(debugCamDistance, distance);
}

export const debugCamera: StatusView = { name: "debugCamera", show: applyDebugCamFromStatus };

const toCamera: Route = async (command) => {
  const { debug_cam_speed, debug_cam_distance } = sentWith(command);
  const answer = toGame(command);
  showSentNumber(debugCamSpeed, debug_cam_speed, answer);
  showSentNumber(debugCamDistance, debug_cam_distance, answer);
  const result = await answer;
  const { text } = recordOf(unwrapActionData(result));
  if (command.action === "debug_cam_copy_location" && actionSucceeded(result) && text) {
    await copyText(text, lineBeside(debugCamCopyLocBtn), "Location");
  }
  return result;
};

const common = {
  waitMs: 20_000,
  route: toCamera,
  show: applyDebugCamFromStatus,
  pin: true,
} as const;

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#debugCamSpeedApplyBtn",
    action: "debug_cam_set_speed",
    payload: () => ({ debug_cam_speed: getFloat(debugCamSpeed, { min: 0.05, max: 50, fallback: 1 }) }),
  },
  {
    ...common,
    button: "#debugCamDistanceApplyBtn",
    action: "debug_cam_set_distance",
    payload: () => ({
      debug_cam_distance: getFloat(debugCamDistance, { min: 0, max: 20_000, fallback: 0 }),
    }),
  },
  { ...common, button: "#debugCamCopyLocBtn", action: "debug_cam_copy_location" },
  ...[1, 5, 10].map((speed) => ({
    ...common,
    button: `#debugCamSpeed${speed}xBtn`,
    action: "debug_cam_set_speed",
    payload: () => ({ debug_cam_speed: speed }),
  })),
];

export const wireDebugCamera = (): void => wireActionButtons(buttons);
