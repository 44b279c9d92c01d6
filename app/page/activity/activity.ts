import { type GameAction, sendGameAction } from "../actions/run_action.ts";
import { elementGroup } from "../elements.ts";
import { activityEls, clearActivity } from "./activity_log.ts";

const { clearActivityBtn, clearBridgeLogBtn } = elementGroup({
  clearActivityBtn: "button",
  clearBridgeLogBtn: "button",
});

const clearMarkers: GameAction = { action: "clear_external_log", waitMs: 10_000 };

export function wireActivity(): void {
  clearActivityBtn.addEventListener("click", clearActivity);
  clearBridgeLogBtn.addEventListener("click", () => sendGameAction(clearMarkers, activityEls.activityOutput));
}
