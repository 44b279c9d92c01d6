/** Tells the player how his click went, beside what he has clicked: the end of a panel may be out of his sight. */

import { type Happening, noteHappening } from "../activity/activity_log.ts";
import { type Kind, setKind, setLine, spaced, textElement } from "../controls/lines.ts";
import { scrollToRead } from "../controls/unmeant_clicks.ts";
import { isData, originalText, saysDataAlone } from "../language/page_translator.ts";
import { onTabShown } from "../tabs.ts";
import { buttonName, namedOn, withoutSwitchState } from "./action_label.ts";
import { lineBeside } from "./answer_place.ts";

export interface Told {
  text: string;
  kind?: Kind;
  /** The game's own words: the same in every language. */
  isData?: boolean;
  /** Names and words of the game's that follow. */
  details?: string;
  /** Why nothing was done, or what holds for a time. Once it gives an empty text, the answer goes too. */
  problem?: () => string;
  /** More will be told of it. */
  isOpen?: boolean;
  /** There is something to stop, for as long as this is told. */
  stop?: () => void;
  /** What was done can be taken back. */
  undo?: () => unknown;
}

export interface Answer {
  tell(told: Told): void;
}

/** What can't be done now, for as long as that is so. */
export const toldProblem = (problem: () => string): Told => ({ text: problem(), kind: "warning", problem });

interface Entry {
  click: Answer;
  /** Of the control. */
  name: string;
  /** The player's own word, or the game's: the same in every language. */
  isNameData: boolean;
  /** What it switches in the game, where it or others may switch that back (`data-switches`). */
  switches?: string | undefined;
  told: Told;
  clickedAt: number;
  at: number;
}

/** What each line says. Quick clicks on neighbours share one, and so do those on the same control. */
const entries = new Map<HTMLElement, readonly Entry[]>();

/** Those that were told while another page was open: they wait for the player. */
const unseen = new Set<HTMLElement>();

/** Where the last click is answered. */
let newest: HTMLElement | undefined;

export function answerTo(control: Element): Answer {
  const named = nameOf(control);
  const switches = control instanceof HTMLElement ? control.dataset.switches : undefined;
  const clickedAt = performance.now();
  let line: HTMLElement | undefined;
  let note: (outcome: Happening) => unknown = (outcome) => {
    note = noteHappening(outcome);
  };
  const click: Answer = {
    tell(told) {
      if (named.name && told.text && !told.isOpen) note({ ...named, ...told });
      const isFirst = !line;
      // The control may have been drawn anew since.
      if (!line?.isConnected) line = lineBeside(control);
      const answer = line;
      const entry = { click, ...named, switches, told, clickedAt, at: performance.now() };
      keepInSight(() => write(answer, entry), answer);
      if (!isFirst) return;
      newest = answer;
      scrollToRead(answer);
    },
  };
  return click;
}

/** For what no click has brought about. */
export function answerIn(line: HTMLElement): Answer {
  const clickedAt = performance.now();
  const click: Answer = {
    tell: (told) => write(line, { click, ...NAMELESS, told, clickedAt, at: performance.now() }),
  };
  return click;
}

type Named = Pick<Entry, "name" | "isNameData">;

const NAMELESS: Named = { name: "", isNameData: false };

/** As the player reads it where he clicks. */
function nameOf(control: Element): Named {
  const label = control.getAttributeNode("aria-label");
  if (label?.value) return { name: originalText(label), isNameData: isData(control) };
  if (!(control instanceof HTMLButtonElement)) return NAMELESS;
  return { name: withoutSwitchState(buttonName(control)), isNameData: saysDataAlone(namedOn(control)) };
}

/** No answer that grows pushes the newest one, or else its own end, out of the player's sight. */
function keepInSight(change: () => void, changing: HTMLElement): void {
  const seen = [newest, changing].find((line) => line && beginsInSight(line));
  const end = seen?.getBoundingClientRect().bottom ?? 0;
  change();
  // One that stays where it is moves nothing under the pointer, however little of it is in sight.
  if (seen && seen.getBoundingClientRect().bottom > end) scrollToRead(seen);
}

function beginsInSight(line: HTMLElement): boolean {
  const { left, top } = line.getBoundingClientRect();
  return line.contains(document.elementFromPoint(left + 1, top + 1));
}

/** For so long, no other click takes an answer away. */
const RECENT_MS = 5000;

function write(line: HTMLElement, entry: Entry): void {
  if (entry.switches && entry.told.kind === "ok") forgetOpposite(entry);
  const before = entries.get(line) ?? [];
  const at = before.findIndex(({ click }) => click === entry.click);
  const all = at < 0 ? [...before, entry] : before.with(at, entry);
  const from = showsLatest(line) ? entry.clickedAt : entry.at - RECENT_MS;
  draw(
    line,
    all.filter((old) => old.told.isOpen || old.at >= from || isSame(old, entry)),
  );
  if (!line.checkVisibility()) unseen.add(line);
}

/** "The fog is hidden." is over once it is shown, whichever button has brought that about. */
function forgetOpposite(entry: Entry): void {
  for (const [line, told] of entries) {
    const left = told.filter(
      (old) => old.switches !== entry.switches || old.told.isOpen || isSame(old, entry),
    );
    if (left.length < told.length) draw(line, left);
  }
}

/** Has come to the same, or may still: that it is told with its number shows that something has come of each click. */
const isSame = (old: Entry, entry: Entry): boolean =>
  entry.told.isOpen ? old.name === entry.name : wordsOf(old) === wordsOf(entry);

/** What can be taken back is the same as nothing else: its "Undo" is for it alone. */
const wordsOf = ({ name, told: { text, details, kind, undo } }: Entry): unknown =>
  undo ?? [name, text, details, kind].join("\n");

/** Where there is little room, or many things are answered on one line, a click takes away what was told before it. */
const showsLatest = (line: HTMLElement): boolean =>
  line.closest('[data-answers="latest"], .zorv-workspace .shows, .at-foot') !== null;

function draw(line: HTMLElement, told: readonly Entry[]): void {
  entries.set(line, told);
  // By now it may say something else.
  if (!told.length && !line.querySelector(":scope > [data-of]")) return;
  const groups = new Map<unknown, { entry: Entry; times: number }>();
  for (const entry of told) {
    const words = wordsOf(entry);
    const times = (groups.get(words)?.times ?? 0) + 1;
    // The last word is how it stands now.
    groups.delete(words);
    groups.set(words, { entry, times });
  }
  const spans = Array.from(groups.values(), ({ entry, times }) => drawEntry(entry, times));
  // The same words again would be read aloud again.
  const isNews =
    spans.length !== line.childNodes.length || spans.some((span, at) => !isShown(span, line, at));
  if (isNews) {
    line.replaceChildren(...spans);
    // There may be more to read than there is room for.
    line.scrollTop = (spans.at(-1)?.offsetTop ?? 0) - (spans[0]?.offsetTop ?? 0);
  }
  setKind(line, told.at(-1)?.told.kind ?? "");
}

function isShown(span: HTMLElement, line: HTMLElement, at: number): boolean {
  const shown = line.childNodes[at];
  return (
    shown instanceof HTMLElement &&
    shown.className === span.className &&
    !span.querySelector("button") &&
    originalText(shown) === span.textContent
  );
}

/** Clicks that came to the same are told once, with their number. */
function drawEntry({ name, isNameData, told }: Entry, times: number): HTMLElement {
  const { text, kind = "", isData, details, stop, undo } = told;
  const parts = [
    name && textElement("b", name, isNameData),
    text && textElement("span", text, isData),
    details && textElement("span", details, true),
    times > 1 && textElement("span", `×${times}`, true),
    stop && answerButton("Cancel", stop),
    undo && answerButton("Undo", undo),
  ].filter((part) => part instanceof Element);
  const answer = document.createElement("span");
  answer.dataset.of = name;
  answer.className = kind;
  answer.append(...spaced(parts));
  return answer;
}

export function answerButton(text: string, press: () => unknown): HTMLButtonElement {
  const button = document.createElement("button");
  button.className = "plain";
  button.textContent = text;
  button.addEventListener("click", press);
  return button;
}

/** A reason may have gone with each status, and with each choice of a player. */
export function reviewAnswers(): void {
  for (const [line, told] of entries) {
    const valid = told.filter(({ told: { text, problem } }) => !problem || problem() === text);
    if (valid.length < told.length) draw(line, valid);
  }
}

/** Elsewhere, an answer from here would be one to nothing. Its line stays: the command may still be on its way. */
function forgetAnswers(): void {
  for (const [line, told] of entries) {
    if (!line.isConnected) entries.delete(line);
    else if (!unseen.has(line))
      draw(
        line,
        told.filter(({ told }) => told.stop),
      );
  }
  // Once the page is arranged.
  requestAnimationFrame(() => {
    for (const line of unseen) if (line.checkVisibility()) unseen.delete(line);
  });
}

/** What they were about is no longer there; what is on its way stays. */
export function forgetAnswersIn(place: Element): void {
  for (const line of place.querySelectorAll<HTMLElement>(".answer")) {
    const open = (entries.get(line) ?? []).filter(({ told }) => told.isOpen);
    draw(line, open);
    // Some lines are written without an entry.
    if (!open.length) setLine(line, "");
  }
}

export function wireAnswers(): void {
  onTabShown(forgetAnswers);
  window.addEventListener("zorv-targets-changed", reviewAnswers);
}
