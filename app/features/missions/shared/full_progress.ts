/** One run that gives everybody in the lobby all the progress that there is. */

import type { MissionJob } from "./mission_job.ts";

/** Texts alone come as well. */
export type SkippedPart = { title?: string; reason?: string } | string;

export interface StageResult {
  stage?: string;
  state?: string;
  message?: string;
  /** What single players did not get. */
  details?: { player?: string; skipped?: string[] }[];
  /** A mod may only say how many there are. */
  skipped?: SkippedPart[] | number;
}

interface Report {
  message?: string;
  reason?: string;
  players?: string[];
  /** What everybody in the lobby has bought; empty for the game alone. */
  available_content?: string[];
  skipped?: SkippedPart[];
  blockers?: { title?: string; reason?: string }[];
  coverage?: string[];
  limits?: string[];
}

export interface FullProgressPreview extends Report {
  ok?: boolean;
  /** A run may start in this lobby. */
  allowed?: boolean;
  /** As in a job. */
  unanswered?: boolean;
}

/** `index` and `total` count its stages. */
export interface FullProgressRun extends MissionJob, Report {
  message?: string;
  /** Other work that had to end for it. */
  prior_uvh_cleanup?: { kind?: string; message?: string }[];
  results?: StageResult[];
}
