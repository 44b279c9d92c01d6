/** How a job of the game went, for the player. */

import type { Kind } from "../../../page/controls/lines.ts";
import { numberOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { spokenLabel } from "../../party/page/index.ts";
import type { MissionEntry, MissionJob } from "../shared/index.ts";
import { titleOf } from "./catalog_rules.ts";
import { stateLabel } from "./mission_words.ts";
import { splitCoverage } from "./selection_rules.ts";

type DeferredMission = NonNullable<MissionJob["deferred"]>[number];

export interface ReportLine {
  title: string;
  /** The page's own word for it, which is translated. */
  state?: string;
  /** The game's. */
  reason?: string;
  /** The names of the players who can't get there. */
  without?: string;
}

export interface Outcome {
  text: string;
  /** The game's own words. */
  isData: boolean;
  kind: Kind;
  /** Without a total there is nothing to count. */
  progress?: { done: number; total: number; text: string };
  /** What the player should do now. */
  advice?: string | undefined;
}

/** What every kind of run has to tell. */
export interface Report extends Outcome {
  notes: string[];
  /** The game's own. */
  remarks?: string[];
  lists: { title: string; lines: ReportLine[] }[];
}

interface MissionReport extends Report {
  /** What the game never lets be completed. */
  unavailable: MissionEntry[];
}

/** The player has to decide how it goes on. */
const HALTED: readonly unknown[] = ["stopped", "uncertain", "interrupted"];

function kindOf({ ok, state, unanswered }: MissionJob): Kind {
  if (state === "idle") return "";
  if (ok !== true || unanswered || HALTED.includes(state)) return "warning";
  return state === "running" ? "" : "ok";
}

function deferredLine({ title, reason, blocking_players: players }: DeferredMission): ReportLine {
  const names = Array.isArray(players) ? players.map((name) => spokenLabel(String(name))) : [];
  return { title: textOf(title), reason: textOf(reason), without: names.join(", ") };
}

/** A locked one may open as others get done. */
const remainingLine = (mission: MissionEntry): ReportLine => ({
  title: titleOf(mission),
  state: mission.state === undefined ? "prerequisites unavailable" : stateLabel(mission.state),
});

/** Whether a job has not come to a mission yet, or has put it off. */
export function leftBy({ pending, deferred }: MissionJob): (mission: MissionEntry) => boolean {
  const names = recordsOf(pending).map(({ name }) => name);
  const titles = recordsOf(deferred).map(({ title }) => title);
  return ({ name, title }) => names.includes(name) || titles.includes(title);
}

/** Of those that it was started for. What the numbers don't confirm is not claimed. */
function completedIn(job: MissionJob, begun: readonly MissionEntry[]): MissionEntry[] {
  const isLeft = leftBy(job);
  const completed = begun.filter((mission) => !isLeft(mission));
  // An objective counts its steps.
  const isConfirmed =
    numberOf(job.total) === begun.length
      ? numberOf(job.verified_count, job.index) === completed.length
      : begun.length === 1 && kindOf(job) === "ok";
  return isConfirmed ? completed : [];
}

const NO_JOB = "No mission job is running.";
const NO_RESULT = "No confirmed result. Refresh status before retrying.";

export function reportOf(job: MissionJob, begun: readonly MissionEntry[] = []): MissionReport {
  const { unavailable, remaining } = splitCoverage(recordsOf(job.pending));
  const total = numberOf(job.total) ?? 0;
  const done = numberOf(job.verified_count, job.index) ?? 0;
  const isDone = job.state === "stopped" && unavailable.length > 0 && remaining.length === 0;
  const unit = textOf(job.unit) || "missions";
  const progress = { done, total, text: `${done} / ${total} ${unit} verified in this lobby.` };
  const excluded = Array.isArray(job.excluded) ? job.excluded.length : 0;
  const message = textOf(job.message);
  return {
    text: isDone
      ? `Run finished with unavailable entries: ${numberOf(job.index) ?? 0} missions verified in this lobby. The ${unavailable.length} entries listed separately were not completed.`
      : message || (job.state === "idle" ? NO_JOB : NO_RESULT),
    isData: !isDone && message !== "" && job.unanswered === undefined,
    kind: kindOf(job),
    ...(total > 0 && !isDone && { progress }),
    notes: excluded
      ? [`${excluded} repeatable or unused mission entries excluded from automatic completion.`]
      : [],
    lists: [
      { title: "Completed", lines: completedIn(job, begun).map((entry) => ({ title: titleOf(entry) })) },
      { title: "Deferred (not completed)", lines: recordsOf(job.deferred).map(deferredLine) },
      { title: "Remaining", lines: remaining.map(remainingLine) },
      {
        title: "Still completed after reset",
        lines: recordsOf(job.remaining_completed).map(({ title }) => ({ title: textOf(title) })),
      },
    ].filter(({ lines }) => lines.length > 0),
    unavailable,
  };
}
