/** What the game tells of its lobby, in what the player reads. Every member may be missing: the mod may be an older one. */

import { numberOf, recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { Loose } from "./fields.ts";

const SHIFT_STATES: Readonly<Record<string, string>> = {
  suspended_menu: "SHiFT auto-accepter paused while a game menu is open",
  resuming: "SHiFT auto-accepter resuming",
};

export function shiftLine({ shift_connected, shift_running, shift_background }: Loose): string {
  const { state, available } = recordOf(shift_background);
  const paused = SHIFT_STATES[textOf(state)];
  if (paused) return paused;
  if (shift_connected) return `SHiFT menu connected · Auto-accepter ${shift_running ? "running" : "stopped"}`;
  if (available) {
    const active = state === "active" ? " · Background active" : "";
    return `SHiFT companion available${active} · AFK lobby link waiting`;
  }
  return "SHiFT menu not connected. Open the SHiFT menu after installing the bundled game files.";
}

const BACKGROUND_STATES: Readonly<Record<string, string>> = {
  suspended_menu: "paused for game menu",
  "": "unavailable",
};

const HOW_TO_OPEN = "Close the pause menu, then press F10 to open SHiFT for background play";

interface Part {
  text: string;
  /** The game's own words. */
  isData?: boolean;
}

export function backgroundParts({ shift_background }: Loose): Part[] {
  const { state, available, reason, command_pending, command_error } = recordOf(shift_background);
  const name = textOf(state);
  const pending = textOf(command_pending);
  const why: Part[] = [
    { text: textOf(command_error), isData: true },
    { text: pending && `Waiting for SHiFT to confirm ${pending}` },
    { text: textOf(reason), isData: true },
  ];
  const isClosed = available === true && (name === "idle" || name === "foreground");
  return [
    { text: `SHiFT background: ${BACKGROUND_STATES[name] ?? name}` },
    ...why.filter(({ text }) => text).slice(0, 1),
    ...(isClosed ? [{ text: HOW_TO_OPEN }] : []),
  ];
}

export interface Guest {
  name: string;
  step: string;
  /** The items that he is to get, and those that are on their way to him. */
  total: number;
  sent: number;
  problem: string;
}

const sumOf = (players: readonly Loose[], member: string): number =>
  players.reduce((sum, { [member]: count }) => sum + (numberOf(count) ?? 0), 0);

function guestOf({ name, step, delivery }: Loose): Guest {
  const { players, last_error } = recordOf(delivery);
  const rows = recordsOf(players) as Loose[];
  return {
    name: textOf(name),
    step: textOf(step),
    total: sumOf(rows, "total"),
    sent: sumOf(rows, "submitted"),
    problem: textOf(last_error),
  };
}

/** Older mods serve one guest after the other, and tell of him alone. */
export function guestsOf({ enabled, active_guests, current }: Loose): Guest[] {
  if (enabled !== true) return [];
  return (active_guests === undefined ? [current].filter(isRecord) : recordsOf(active_guests)).map(guestOf);
}

/** Guests whose turn has begun may still stand in the game's queue. */
export function waitingNames(lobby: Loose): string[] {
  const served = guestsOf(lobby).map(({ name }) => name);
  const queued = Array.isArray(lobby.queued) ? lobby.queued.map((name) => textOf(name)) : [];
  return queued.filter((name) => name && !served.includes(name));
}

export function modeLine({ enabled, config }: Loose): string {
  if (enabled !== true) return "AFK stopped";
  return recordOf(config).concurrent_guests === true
    ? "Concurrent AFK · each guest has independent pacing"
    : "Sequential AFK · one guest at a time";
}

export function pilotLine({ concurrency_pilot }: Loose): string {
  if (!isRecord(concurrency_pilot)) return "";
  const { phase, remaining_seconds } = concurrency_pilot;
  if (phase === "draining") {
    return "Concurrent test ending: finishing active guests before returning to sequential mode.";
  }
  const minutes = Math.ceil((numberOf(remaining_seconds) ?? 0) / 60);
  return `Concurrent test: ${minutes} minutes remaining; then returns to sequential mode.`;
}

type Verdict = "OK" | "SKIPPED" | "NEEDS REVIEW";

export interface PastGuest {
  name: string;
  message: string;
  reportPath: string;
  reportError: string;
  results: { step: string; message: string; verdict: Verdict }[];
  /** Of all results; empty where there are none, as of who has left too soon. */
  verdict: Verdict | "";
}

const verdictOf = ({ ok, cleanup_skipped }: Loose): Verdict =>
  cleanup_skipped ? "SKIPPED" : ok ? "OK" : "NEEDS REVIEW";

export const historyOf = ({ history }: Loose): PastGuest[] =>
  recordsOf(history).map(({ name, message, report_path, report_error, results }) => {
    const told = recordsOf(results).map((result) => ({
      step: textOf(result.step),
      message: textOf(result.message),
      verdict: verdictOf(result),
    }));
    const reportError = textOf(report_error);
    return {
      name: textOf(name),
      message: textOf(message),
      reportPath: textOf(report_path),
      reportError,
      results: told,
      verdict: told.some(({ verdict }) => verdict === "NEEDS REVIEW")
        ? "NEEDS REVIEW"
        : told.length
          ? "OK"
          : "",
    };
  });
