/** What the panel of the replay by way of the save holds, and how it is drawn. */

import { elementGroup } from "../../../../page/elements.ts";
import { getValue } from "../../../../page/fields.ts";
import { type Kind, setLine, setTexts } from "../../../../page/lines.ts";
import { stateSlice } from "../../../../page/state.ts";
import type { ReplayStatus } from "../../../mission_replay/shared/index.ts";
import { drawControls } from "../draw_controls.ts";
import { missionTools, panelState } from "../panel_state.ts";
import { isPrevious, progressOf, type SaveReplayState, saveReplayControls } from "./replay_controls.ts";

export const replayEls = elementGroup({
  missionReplayFog: "select",
  missionSaveReplayControls: "section",
  missionSaveReplayOutput: "p",
  missionSaveReplayProgress: "progress",
  missionBookmarkName: "input",
  missionBookmarkSelect: "select",
  missionBookmarkOutput: "p",
});

export const saveReplay = stateSlice({
  replayStatus: { ok: true, state: "idle", active: false, message: "" } as ReplayStatus,
  isReplayPending: false,
});

export function saveReplayState(): SaveReplayState {
  const { view, method, operation, isRefreshing, isAcknowledged, startingPoint } = panelState();
  return {
    status: saveReplay.replayStatus,
    isPending: saveReplay.isReplayPending,
    view,
    isSaveMethod: method === "save",
    mission: missionTools.practicePreview?.mission ?? "",
    checkpoint: startingPoint?.index,
    isAcknowledged,
    isBusy: operation !== "" || isRefreshing,
    hasBookmark: getValue(replayEls.missionBookmarkSelect) !== "",
  };
}

const kinds: Readonly<Record<string, Kind>> = {
  ready: "ok",
  restored: "ok",
  failed: "bad",
  uncertain: "warning",
  interrupted: "warning",
};

export function drawSaveReplay(): void {
  const state = saveReplayState();
  const { status } = state;
  drawControls(saveReplayControls(state));
  const texts = isPrevious(state) ? ["Previous replay setup:", status.message] : [status.message];
  setTexts(replayEls.missionSaveReplayOutput, texts, kinds[status.state]);
  const progress = progressOf(status);
  if (progress !== undefined) replayEls.missionSaveReplayProgress.value = progress;
}
