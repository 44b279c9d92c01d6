/** Sends a command for one player after the other, and tells of each. */

import {
  type ActionResult,
  type Command,
  gameProblem,
  inTurn,
  isCancelled,
  outcomeOf,
  refuse,
  send,
} from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { noteCommands } from "../../../page/closing.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import type { HostResult } from "../../../shared/page_api.ts";
import { playerValue } from "../../../shared/player_value.ts";
import { showRun } from "./boost_output.ts";
import { endRun, isCurrentRun, startRun, stopRun, wasStopped } from "./current_run.ts";
import { type Member, memberOf } from "./members.ts";
import { nameForCommand } from "./name_player.ts";
import { partyState } from "./party_state.ts";
import { playerLabel } from "./player_target.ts";
import { playersForScope, type Scope, scopeLabel } from "./scopes.ts";
import { spokenLabel } from "./spoken_label.ts";

/** The game needs a breath between two players. */
const PAUSE_MS = 350;

const NOBODY = "No party players found. Refresh Status first.";
const NOBODY_ELSE = "No non-host party players found. Refresh Status while others are loaded in.";

/** What came of a command for several players. */
interface ScopedResult extends HostResult {
  message: string;
  okCount?: number;
  failCount?: number;
  cancelled?: boolean;
}

export async function runForEach(
  command: Command,
  scope: Scope,
  isTakenBack: () => boolean,
): Promise<ActionResult> {
  // The party may change meanwhile; the run is for those who were in it.
  const players = playersForScope(scope, partyState).map((player) => ({
    player,
    member: memberOf(playerValue(player)),
  }));
  if (!players.length) return refuse(command, scope === "nonhost" ? NOBODY_ELSE : NOBODY);
  const turn = noteCommands(inTurn(command, () => runNow(command, scope, players, isTakenBack)));
  void turn.finally(() => bridgeStatus({ quiet: true }));
  return turn;
}

/** Whoever was hit is named. */
export const doneFor = (names: readonly string[]): string =>
  names.length ? `Done for ${names.join(", ")}.` : "Done for nobody.";

interface Receiver {
  player: RosterPlayer;
  member: Member;
}

async function runNow(
  command: Command,
  scope: Scope,
  players: readonly Receiver[],
  isTakenBack: () => boolean,
): Promise<ScopedResult> {
  const { action, answer } = command;
  const run = startRun();
  const label = scopeLabel(scope);
  const lines: string[] = [];
  const tell = (line: string) => {
    lines.push(line);
    showRun(lines);
  };
  const first = `Running ${action} for ${label} (${players.length})...`;
  tell(first);
  appendActivity(first);

  const isOver = () => !isCurrentRun(run) || isTakenBack();
  const stoppable: Command = { ...command, withdrawn: () => (isOver() ? CANCELLED : "") };
  const failures: string[] = [];
  const reached: string[] = [];
  for (const [at, { player, member }] of players.entries()) {
    if (at > 0) await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    if (isOver()) break;
    const name = playerLabel(player, partyState);
    tell(`(${at + 1}/${players.length}) ${name}...`);
    const spoken = spokenLabel(playerValue(player));
    answer.tell({
      text: `${at + 1}/${players.length}: ${spoken}`,
      kind: "warning",
      isData: true,
      isOpen: true,
      stop: stopRun,
    });
    const problem = await runForPlayer(player, member.value, stoppable, tell);
    if (problem === CANCELLED) break;
    if (problem) failures.push(`${spoken}: ${ZorvTranslateUi.text(problem)}`);
    else reached.push(spoken);
  }

  const okCount = reached.length;
  const failCount = failures.length;
  const cancelled = okCount + failCount < players.length;
  if (cancelled) {
    tell(wasStopped(run) ? CANCELLED : "Cancelled — named player changed while scoped boost was running.");
  }
  endRun();
  const counts = `${okCount} ok, ${failCount} failed.`;
  const message = cancelled
    ? `${action} cancelled for ${label} after ${counts}`
    : `${action} finished for ${label}: ${counts}`;
  tell(message);
  appendActivity(message);
  const ok = okCount === players.length;
  const text = `${cancelled ? `${CANCELLED} ` : ""}${doneFor(reached)}`;
  answer.tell({ text, kind: ok ? "ok" : "warning", details: failures.join(" ") });
  return { ok, message, okCount, failCount, cancelled };
}

/** Nothing was sent for whoever had his turn. */
const CANCELLED = "Cancelled.";

/** Gives why it did not work; empty when it did. */
async function runForPlayer(
  player: RosterPlayer,
  /** As he stands in the party now; empty once he has left. */
  target: string,
  command: Command,
  tell: (line: string) => void,
): Promise<string> {
  const name = playerLabel(player, partyState);
  if (!target) {
    const problem = gameProblem() || "has left the party";
    tell(`${name}: ${problem}`);
    return problem;
  }
  let failed = "could not set target";
  const nameHim = async () => {
    const named = await nameForCommand(target);
    failed = "FAILED";
    return named;
  };
  // The run alone tells of him, as its line has the button that stops it.
  const result = await send({ ...command, player: nameHim, answer: { tell() {} } });
  // Nobody wants to be asked for the password once more for each player.
  if (isCancelled(result)) stopRun();
  const { text } = outcomeOf(result);
  if (text === CANCELLED) return text;
  const isDone = actionSucceeded(result);
  tell(`${name}: ${isDone ? text : `${failed} — ${text}`}`);
  return isDone ? "" : text;
}
