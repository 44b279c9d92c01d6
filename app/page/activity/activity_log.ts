/** What happened, twice: in words for the player, and line by line, with all that the game replied, for whoever helps him. */

import { html, nothing, render } from "lit-html";
import { type Kind, setOutput } from "../controls/lines.ts";
import { elementGroup } from "../elements.ts";
import { stateSlice } from "../state.ts";

const LINES_KEPT = 250;
const HAPPENINGS_KEPT = 100;

/** A long job fills the log: drawn with each line, it would slow down everything else. */
const REDRAW_MS = 100;

const KEPT = "zorv.activity";

const { activityOutput, happenings: list } = elementGroup({ activityOutput: "pre", happenings: "ol" });

export interface Happening {
  /** Of the control that the player used. */
  name: string;
  /** It is his own word, or the game's. */
  isNameData?: boolean;
  text: string;
  kind?: Kind;
  /** The game's own words: the same in every language. */
  isData?: boolean;
  /** Names and words of the game's that follow. */
  details?: string;
}

interface Noted extends Happening {
  at: string;
}

const kept = JSON.parse(globalThis.sessionStorage?.getItem(KEPT) ?? "{}");

export const activityState = stateSlice({
  /** Oldest first. */
  activity: (kept.activity ?? []) as string[],
  /** Newest first. */
  happenings: (kept.happenings ?? []) as Noted[],
  activityFlushTimer: null as number | null,
});

export function appendActivity(message: unknown): void {
  const { activity } = activityState;
  activity.push(`[${new Date().toLocaleTimeString()}] ${message}`);
  if (activity.length > LINES_KEPT) activity.shift();
  drawSoon();
}

/** Gives what to call with the newer word on the same matter. */
export function noteHappening(first: Happening): (next: Happening) => void {
  const at = new Date().toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
  const noted: Noted = { ...first, at };
  const note = (): void => {
    const { happenings } = activityState;
    // The player may have emptied the log since.
    if (!happenings.includes(noted)) {
      activityState.happenings = [noted, ...happenings.slice(0, HAPPENINGS_KEPT - 1)];
    }
    drawSoon();
  };
  note();
  return (next) => {
    Object.assign(noted, { kind: "", isData: false, details: "" }, next);
    note();
  };
}

function drawSoon(): void {
  activityState.activityFlushTimer ??= window.setTimeout(drawActivity, REDRAW_MS);
}

function drawActivity(): void {
  activityState.activityFlushTimer = null;
  setOutput(activityOutput, activityState.activity.join("\n") || "Activity starts here.");
  render(activityState.happenings.map(row), list);
}

const row = ({ at, name, isNameData = false, text, kind = "", isData = false, details }: Noted) =>
  html`<li>
    <time>${at}</time><i class=${kind}></i><b ?data-i18n-skip=${isNameData}>${name}</b>
    <p><span ?data-i18n-skip=${isData}>${text}</span> ${details ? html`<span data-i18n-skip>${details}</span>` : nothing}</p>
  </li>`;

export function clearActivity(): void {
  Object.assign(activityState, { activity: [], happenings: [] });
  drawActivity();
}

/** Another layout loads the page anew: for whoever reads the log, it is still the same one. */
export function keepActivity(): void {
  drawActivity();
  window.addEventListener("pagehide", () => {
    const { activity, happenings } = activityState;
    sessionStorage.setItem(KEPT, JSON.stringify({ activity, happenings }));
  });
}
