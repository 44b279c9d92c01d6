/** The page that tells what happened. At its top it says whether the game is there, and with whom. */

import type { BridgeStatus } from "../../shared/bridge.ts";
import { recordsOf, textOf } from "../../shared/loose_values.ts";
import { type ActionButton, wireActionButtons } from "../actions/action_buttons.ts";
import { setLine } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import type { StatusView } from "../game/status_views.ts";
import { activityState, clearActivity, keepActivity, noteHappening } from "./activity_log.ts";

const { connectionState, connectionTitle, connectionText, clearActivityBtn } = elementGroup({
  connectionState: "section",
  connectionTitle: "h2",
  connectionText: "p",
  clearActivityBtn: "button",
});

const [THERE, GONE] = ["Game connected", "Game not connected"];
const CLOSED = "Start the game with the SDK mod and load a character. This window connects by itself.";

function show(title: string, text: string, isData: boolean): void {
  const isThere = title === THERE;
  connectionState.classList.toggle("good", isThere);
  setLine(connectionTitle, title);
  connectionText.toggleAttribute("data-i18n-skip", isData);
  setLine(connectionText, text);
  const last = activityState.happenings.find(({ name }) => name === THERE || name === GONE);
  if (last?.name !== title) noteHappening({ name: title, text, isData, kind: isThere ? "ok" : "warning" });
}

const namesOf = ({ players }: BridgeStatus) => recordsOf(players).map(({ name }) => textOf(name));

export const connection: StatusView = {
  name: "connection",
  part: namesOf,
  show: (status) => show(THERE, namesOf(status).join(", "), true),
  clear: () => show(GONE, CLOSED, false),
};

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
