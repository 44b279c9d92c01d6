/** What a player reads of his lobby, and of a full run. */

import type { Kind } from "../../../../page/controls/lines.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { spokenLabel } from "../../../party/page/index.ts";
import type { FullProgressPreview, FullProgressRun, SkippedPart, StageResult } from "../../shared/index.ts";
import type { Outcome, Report, ReportLine } from "../report_rules.ts";
import { isHalted } from "./controls.ts";

const listOf = <Item>(value: Item[] | undefined): Item[] => (Array.isArray(value) ? value : []);

/** A player, by the game's name for him. */
const calledHere = (name: string | undefined): string => textOf(name) && spokenLabel(textOf(name));

const joined = (names: string[] | undefined): string => listOf(names).join(", ");

/** Some have a title alone. */
function partLine(part: SkippedPart): ReportLine {
  const { title, reason } = recordOf(typeof part === "string" ? { title: part } : part);
  return { title: textOf(title), reason: textOf(reason) };
}

const withLines = (lists: Report["lists"]): Report["lists"] => lists.filter(({ lines }) => lines.length > 0);

const NO_RESULT = "No confirmed result.";

/** Whether a run may start there. */
export function lobbyOutcome({ ok, allowed, message, reason, unanswered }: FullProgressPreview): Outcome {
  // Nothing is lost by asking again.
  const told = unanswered ? "The lobby could not be checked. Try again." : textOf(message, reason);
  return {
    text: told || NO_RESULT,
    isData: told !== "" && unanswered === undefined,
    kind: ok === true && allowed === true ? "ok" : "warning",
  };
}

/** Who takes part, and what they will not get. */
export const lobbyReport = (told: FullProgressPreview | FullProgressRun) => ({
  players: joined(listOf(told.players).map(calledHere)),
  /** What everybody has bought. The game may have said nothing of it. */
  content: Array.isArray(told.available_content) ? joined(told.available_content) : undefined,
  lists: withLines([
    { title: "Unavailable", lines: listOf(told.skipped).map(partLine) },
    { title: "Blocked", lines: listOf(told.blockers).map(partLine) },
  ]),
  /** What is covered, and how far. */
  remarks: [...listOf(told.coverage), ...listOf(told.limits)],
});

const stageStates: Readonly<Record<string, string>> = {
  finished: "Finished",
  partial: "Partly finished",
  skipped: "Skipped",
  failed: "Failed",
};

const stageLine = ({ stage, state = "", message }: StageResult): ReportLine => ({
  title: textOf(stage),
  state: stageStates[state] ?? state,
  reason: textOf(message),
});

/** What a stage has left out, and for whom. */
function remainingLines({ stage, details, skipped }: StageResult): ReportLine[] {
  const ofPlayers = recordsOf(details).flatMap(({ player, skipped }) =>
    listOf(skipped).map((reason) => ({ title: calledHere(player), reason })),
  );
  if (typeof skipped === "number") {
    return skipped
      ? [...ofPlayers, { title: textOf(stage), state: `${skipped} entries skipped` }]
      : ofPlayers;
  }
  return [...ofPlayers, ...listOf(skipped).map(partLine)];
}

function kindOf(run: FullProgressRun): Kind {
  if (run.unanswered || isHalted(run) || run.ok === false || run.state === "partial") return "warning";
  return run.state === "finished" ? "ok" : "";
}

const SAVE = "Save and quit normally, then verify progress in each player's own game.";
const advice: Readonly<Record<string, string>> = {
  finished: SAVE,
  partial: SAVE,
  interrupted:
    "This saved run cannot be resumed in this session. Close its run record after backend cleanup is confirmed, then check the lobby again before starting another run.",
};

export function runReport(run: FullProgressRun): Report {
  const message = textOf(run.message, run.reason);
  const total = numberOf(run.total) ?? 0;
  const done = numberOf(run.index) ?? 0;
  const results = recordsOf(run.results);
  const { lists, remarks } = lobbyReport(run);
  return {
    text: message || (run.state === "idle" ? "No full run is going on." : NO_RESULT),
    isData: message !== "" && run.unanswered === undefined,
    kind: kindOf(run),
    ...(total > 0 && { progress: { done, total, text: `${done} / ${total} stages finished` } }),
    advice: advice[run.state ?? ""],
    notes: [],
    remarks,
    lists: withLines([
      ...lists,
      { title: "Stages", lines: results.map(stageLine) },
      { title: "Remaining", lines: results.flatMap(remainingLines) },
      {
        title: "Previous work stopped",
        lines: recordsOf(run.prior_uvh_cleanup).map(({ kind, message }) => ({
          title: textOf(kind, "UVHM"),
          reason: textOf(message),
          ...(!textOf(message) && { state: "Remaining work closed; applied changes kept." }),
        })),
      },
    ]),
  };
}
