/** What the game would do for a choice of missions, and where a mission can be taken up again. */

import type { MissionEntry } from "./mission_job.ts";

interface Preview {
  ok?: boolean;
  message?: string;
  /** As in a job. */
  unanswered?: boolean;
}

export interface MissionPreview extends Preview {
  missions?: MissionEntry[];
  /** What it stands for, such as "story" or "bounty". */
  selection_scope?: string;
  scope?: string;
  /** One run takes no more. */
  max_batch?: number;
  /** So many were left out, since they can be repeated for ever or are not used. */
  excluded_total?: number;
}

/** The steps that are open in a mission which is being played. */
export interface ObjectivePreview extends Preview {
  preview_id?: string;
  objectives?: { token: string; title?: string }[];
}

export interface PracticePreview extends Preview {
  preview_id?: string;
  mission?: string;
  choices?: PracticeChoice[];
}

/** A point of a mission from which it can be played again. */
export interface PracticeChoice {
  /** 0 is the mission's beginning. */
  index: number;
  title?: string;
  beginning?: boolean;
  /** Why it can't be prepared in the running game. */
  blocked_reason?: string;
  save_backed_supported?: boolean;
  /** Why it can't be reached by way of the save. */
  save_backed_reason?: string;
  /** Where the players are put. */
  anchor?: { recorded?: boolean; map?: string; objective?: string };
}
