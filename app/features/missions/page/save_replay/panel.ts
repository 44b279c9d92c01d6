/** What the panel of the replay by way of the save holds, and how it is drawn. */

import { getValue } from "../../../../page/controls/fields.ts";
import { type Kind, setLine, setTexts } from "../../../../page/controls/lines.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { stateSlice } from "../../../../page/state.ts";
import type { ReplayStatus } from "../../../mission_replay/shared/index.ts";
import { namesReached } from "../../../party/page/index.ts";
import { needsCharacter, type PanelState } from "../control_states.ts";
import { missionTools } from "../panel_state.ts";
import { isPrevious, progressOf, type SaveReplayState } from "./replay_controls.ts";

export const replayEls = elementGroup({
  missionReplayFog: "select",
  missionReplayLockMessage: "span",
  missionSaveReplayControls: "section",
  missionSaveReplayOutput: "p",
  missionSaveReplayProgress: "progress",
  missionBookmarkName: "input",
  missionBookmarkSelect: "select",
  missionBookmarkOutput: "p",
  missionBackupSelect: "select",
});

export const saveReplay = stateSlice({
  replayStatus: { ok: true, state: "idle", active: false, message: "" } as ReplayStatus,
  /** What a click has asked for, for as long as it is on its way. */
  replayDoing: undefined as string | undefined,
});

export const saveReplayState = (panel: PanelState): SaveReplayState => ({
  status: saveReplay.replayStatus,
  isPending: saveReplay.replayDoing !== undefined,
  isLocked: panel.isReplayLocked,
  view: panel.view,
  isSaveMethod: panel.method === "save",
  mission: missionTools.practicePreview?.mission ?? "",
  checkpoint: panel.startingPoint?.index,
  isAcknowledged: panel.isAcknowledged,
  isBusy: panel.operation !== "" || panel.isRefreshing,
  hasOpenRun: needsCharacter(panel),
  hasBookmark: getValue(replayEls.missionBookmarkSelect) !== "",
  hasBackup: getValue(replayEls.missionBackupSelect) !== "",
  guests: namesReached("nonhost").join(", "),
});

const kinds: Readonly<Record<string, Kind>> = {
  ready: "ok",
  restored: "ok",
  failed: "bad",
  uncertain: "warning",
  interrupted: "warning",
};

export function drawSaveReplay(state: SaveReplayState): void {
  const { status } = state;
  const { missionSaveReplayOutput: output, missionSaveReplayProgress: bar } = replayEls;
  const { replayDoing: doing } = saveReplay;
  const texts = [doing || status.message];
  if (!doing && isPrevious(state)) texts.unshift("Previous replay setup:");
  setTexts(output, texts, doing ? "" : (kinds[status.state] ?? (status.ok ? "" : "bad")));
  bar.value = progressOf(status) ?? bar.value;
  // In the other views, nothing else tells of a run that has come to a halt.
  setLine(replayEls.missionReplayLockMessage, status.active && !status.ok ? status.message : "");
}
