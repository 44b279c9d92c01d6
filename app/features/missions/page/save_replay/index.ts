/** A mission is played again by way of the character's save: the host edits it, and the game loads it. */

import { onClick } from "../../../../page/controls/clicks.ts";
import { drawPanel } from "../draw_panel.ts";
import { missionEls } from "../panel_state.ts";
import { renderPracticeChoices } from "../selection_view.ts";
import {
  checkProgress,
  loadBookmarks,
  readReplay,
  refreshBookmarks,
  restoreSave,
  saveBookmark,
  startBookmark,
  stopReplay,
  tellWhatBecomesOf,
} from "./flows.ts";
import { replayEls, saveReplay } from "./panel.ts";

export { startSaveReplay } from "./flows.ts";

const FOLLOW_MS = 1500;

const clicks: Readonly<Record<string, (button: HTMLElement) => Promise<void>>> = {
  "#missionSaveReplayStop, #missionReplayLockStop": stopReplay,
  "#missionSaveReplayCheck": checkProgress,
  "#missionSaveReplayPicker": (button) => tellWhatBecomesOf(button, "picker"),
  "#missionSaveReplayBackup": (button) => tellWhatBecomesOf(button, "backup"),
  "#missionSaveReplayRestore": restoreSave,
  "#missionBookmarkSave": saveBookmark,
  "#missionBookmarkRefresh": refreshBookmarks,
  "#missionBookmarkReplay": startBookmark,
};

export function wireSaveReplay(): void {
  for (const [buttons, run] of Object.entries(clicks)) onClick(buttons, run);
  replayEls.missionBookmarkSelect.addEventListener("change", drawPanel);
  missionEls.missionReplayMethod.addEventListener("change", () => {
    renderPracticeChoices();
    drawPanel();
  });
  void readReplay();
  void loadBookmarks();
  // The phone may start a run as well.
  setInterval(() => !document.hidden && saveReplay.replayDoing === undefined && readReplay(), FOLLOW_MS);
}
