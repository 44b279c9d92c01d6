import { type ActionButton, wireActionButtons } from "../actions/action_buttons.ts";
import { elementGroup } from "../elements.ts";
import { clearActivity, keepActivity } from "./activity_log.ts";

const { clearActivityBtn } = elementGroup({ clearActivityBtn: "button" });

const buttons: readonly ActionButton[] = [
  {
    button: "#clearBridgeLogBtn",
    action: "clear_external_log",
    label: "Clear Bridge Markers",
    waitMs: 10_000,
  },
];

export function wireActivity(): void {
  keepActivity();
  clearActivityBtn.addEventListener("click", clearActivity);
  wireActionButtons(buttons);
}
