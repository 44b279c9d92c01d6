/** What the buttons of the replay by way of the save do, and how its run is followed. */

import { answerTo } from "../../../../page/actions/answers.ts";
import { confirmFirst } from "../../../../page/actions/dialogs.ts";
import { getValue } from "../../../../page/fields.ts";
import { setLine } from "../../../../page/lines.ts";
import { setRows } from "../../../../page/list_rows.ts";
import { newestAnswers } from "../../../../page/newest_answer.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type { ReplayBookmarkSummary, ReplayStatus, SaveReplayReply } from "../../../mission_replay/shared/index.ts";
import { drawPanel } from "../draw_panel.ts";
import { acknowledged } from "../flow_table.ts";
import { missionTools } from "../panel_state.ts";
import { replayEls, saveReplay, saveReplayState } from "./panel.ts";

/** Whatever a click has brought about is newer than what was read before. */
const statuses = newestAnswers();

export async function readReplay(): Promise<void> {
  const reply = await statuses.wait(zorv.saveReplay("status"));
  if (reply) adopt(reply);
}

/** While a run holds the game, nothing else may change missions. */
function adopt(reply: SaveReplayReply): void {
  const { state = "idle", active = false, message = "" } = reply;
  saveReplay.replayStatus = { ...reply, state, active, message } as ReplayStatus;
  missionTools.isMissionReplayLocked = active;
  drawPanel();
}
