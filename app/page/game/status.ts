/** Reads the game's status and shows it wherever the page shows a part of it. */

import {
  type BridgeResult,
  type BridgeStatus,
  type GameParameters,
  STATUS_LAG_MS,
} from "../../shared/bridge.ts";
import { messageOf } from "../../shared/errors.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import { withoutPasswords } from "../../shared/without_passwords.ts";
import { reviewAnswers } from "../actions/answers.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { onClick } from "../controls/clicks.ts";
import { type Kind, setLine, setOutput } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import { onTabShown } from "../tabs.ts";
import { bridgeState } from "./bridge_state.ts";
import { failedReply } from "./replies.ts";
import { drawStatus, type StatusView } from "./status_views.ts";

interface StatusOptions {
  /** Leaves the connection lines, the details and the log alone, as a poll should. */
  quiet?: boolean;
}

const OFFLINE = "Bridge offline.";

/** These show what the game is doing; whoever opens one should not have to wait for the next poll. */
const LIVE_TABS: ReadonlySet<string> = new Set([
  "boosting",
  "quick-menu",
  "inventory",
  "item-pool",
  "dev-spawner",
  "hoard-builder",
  "map-travel",
  "player-movement",
  "combat-vehicle",
]);

const { bridgeSummary, devBridgeSummary, liveSummary, statusFound, statusOutput } = elementGroup({
  bridgeSummary: "p",
  devBridgeSummary: "p",
  liveSummary: "p",
  statusFound: "p",
  statusOutput: "pre",
});

let views: readonly StatusView[] = [];
let lastRead = 0;
let lastShown = 0;

export function showStatusIn(statusViews: readonly StatusView[]): void {
  views = statusViews;
}

const waiting: (() => void)[] = [];

/** Settles with the next status that tells of the game, whoever asks for it. */
export const gameFound = () => new Promise<void>((resolve) => waiting.push(resolve));

export async function bridgeStatus({
  quiet = false,
}: StatusOptions = {}): Promise<BridgeResult<BridgeStatus>> {
  if (!quiet) tellConnection("Checking game connection...", "");
  const read = ++lastRead;
  const askedAt = performance.now();
  // A read that the game left unanswered ends long after newer ones, and knows less.
  const isOutdated = () => read < lastShown;
  let result = await readStatus();
  // One answer can get lost in a busy game. Its party would go with it, and the commands that are on their way.
  const isLost = bridgeState.bridgeOnline && !isOnline(result) && !result.silent;
  if (isLost && !isOutdated()) result = await readStatus();
  if (isOutdated()) return result;
  if (!quiet) setOutput(statusOutput, withoutPasswords(result));
  lastShown = read;
  bridgeState.statusAskedAt = askedAt;
  applyBridgeStatusResult(result, { quiet });
  return result;
}

/**
 * Just after an answer, the game's status may still tell how it was before. While this is so, the answer counts;
 * `answeredAt` is when it came, on the clock of `performance.now`.
 */
export const isStatusLate = (answeredAt: number): boolean =>
  bridgeState.statusAskedAt < answeredAt + STATUS_LAG_MS;

/** For what an answer that has just come leaves out: the status then surely tells of it. */
export function readStatusAfterLag(): void {
  setTimeout(bridgeStatus, STATUS_LAG_MS, { quiet: true });
}

export function wireStatus(): void {
  onClick("#statusBtn", (button) => {
    const { bottom, right } = button.getBoundingClientRect();
    statusFound.style.top = `${bottom + 8}px`;
    statusFound.style.right = `${innerWidth - right}px`;
    statusFound.showPopover();
    return bridgeStatus();
  });
  onClick("#statusFound", () => statusFound.hidePopover());
  onClick("#refreshActivityBtn, [data-zorv-bridge-refresh]", () => bridgeStatus());
  onTabShown((tab) => LIVE_TABS.has(tab) && bridgeStatus({ quiet: true }));
}

function tellConnection(text: string, kind: Kind): void {
  for (const line of [bridgeSummary, devBridgeSummary, statusFound]) setLine(line, text, kind);
}

const isOnline = ({ ok, data }: BridgeResult<BridgeStatus>): boolean => ok === true && data?.ok === true;

async function readStatus(): Promise<BridgeResult<BridgeStatus>> {
  try {
    return (await zorv.bridgeRequest({ method: "GET", path: "/status" })) as BridgeResult<BridgeStatus>;
  } catch (error) {
    return failedReply(messageOf(error) || OFFLINE);
  }
}

function applyBridgeStatusResult(
  result: BridgeResult<BridgeStatus>,
  { quiet = false }: StatusOptions = {},
): BridgeStatus {
  const status = result.data ?? {};
  const online = isOnline(result);
  bridgeState.bridgeOnline = online;
  bridgeState.isGameSilent = result.silent === true;
  bridgeState.snapshotReady = online && status.snapshot_ready !== false;
  bridgeState.bridgeDiagnostics = online ? recordOf(status.diagnostics) : {};
  if (online) takeParameters(status.game_parameters);

  drawStatus(views, online ? status : null);
  reviewAnswers();
  if (online) for (const goOn of waiting.splice(0)) goOn();

  const line = online ? connectionLine(status) : textOf(status.message) || OFFLINE;
  tellConnection(line, online ? "ok" : "bad");
  showLive(online, recordsOf(status.players).length);
  if (!quiet) {
    appendActivity(line);
    // Mostly it says what it said before, and whoever asked would see nothing happen.
    liveSummary.animate([{ opacity: 0.2 }, { opacity: 1 }], 500);
  }
  return status;
}

/** A cap that makes no sense leaves the one before it. */
function takeParameters(reported: BridgeStatus["game_parameters"]): void {
  const caps = bridgeState.gameParameters;
  for (const name of Object.keys(caps) as (keyof GameParameters)[]) {
    const cap = Number(reported?.[name]);
    if (Number.isSafeInteger(cap) && cap > 0) caps[name] = cap;
  }
}

function selectedPlayer({ selected_player, selected_player_index: index, host_player_index }: BridgeStatus) {
  const isOwn = index !== undefined && index !== null && index === host_player_index;
  return isOwn ? "Me" : textOf(selected_player) || "none";
}

const connectionLine = (status: BridgeStatus): string =>
  [
    "Game connected",
    `Players: ${recordsOf(status.players).length}`,
    `Selected: ${selectedPlayer(status)}`,
    `Waiting: ${numberOf(status.queue) ?? 0}`,
  ].join(" | ");

function showLive(online: boolean, players: number): void {
  const count = `${players} ${players === 1 ? "player" : "players"}`;
  setLine(liveSummary, online ? `Game connected, ${count}` : "Game not connected", online ? "ok" : "bad");
}
