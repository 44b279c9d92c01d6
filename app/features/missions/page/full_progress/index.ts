/** The view in which one run gives the whole lobby all progress that there is. */

import { onClick } from "../../../../page/controls/clicks.ts";
import { checkLobby, closeRun, continueRun, readStatus, startRun, stopRun } from "./flows.ts";
import { drawFullProgress, fullProgressEls } from "./panel.ts";

export { refreshRun as refreshFullProgress } from "./flows.ts";
export { drawFullProgress, forgetLobby } from "./panel.ts";

const clicks: Readonly<Record<string, (button: HTMLElement) => Promise<void>>> = {
  "#fullProgressPreview": checkLobby,
  "#fullProgressStart": startRun,
  "#fullProgressStop": stopRun,
  "#fullProgressContinue": continueRun,
  "#fullProgressClose": closeRun,
  "#fullProgressStatus": readStatus,
};

export function wireFullProgress(): void {
  for (const [button, run] of Object.entries(clicks)) onClick(button, run);
  const { fullProgressAck, fullProgressReplaceWork } = fullProgressEls;
  for (const box of [fullProgressAck, fullProgressReplaceWork]) {
    box.addEventListener("change", drawFullProgress);
  }
  window.addEventListener("zorv-targets-changed", drawFullProgress);
  drawFullProgress();
}
