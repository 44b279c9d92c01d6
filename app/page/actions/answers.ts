/** Tells the player how his click went, beside what he has clicked: the end of a panel may be out of his sight. */

import { originalText } from "../language/page_translator.ts";
import { KINDS, type Kind } from "../lines.ts";
import { onTabShown } from "../tabs.ts";
import { withoutSwitchState } from "./action_label.ts";

export interface Told {
  text: string;
  kind?: Kind;
  /** The game's own words: the same in every language. */
  isData?: boolean;
  /** Names and words of the game's that follow. */
  details?: string;
  /** Why nothing was done. Once it gives an empty text, the answer goes too. */
  problem?: () => string;
  /** More will be told of it. */
  isOpen?: boolean;
  /** There is something to stop, for as long as this is told. */
  stop?: () => void;
}

export interface Answer {
  tell(told: Told): void;
}

/** Controls that stand side by side. A player's choice takes a line of its own, in which no answer fits. */
const GROUPS = ":is(.actions, .row, .fields):not(.workspace-inline-target)";

const ANSWER = "answer";

const made = new Set<HTMLElement>();

/** Those that were told while another page was open: they wait for the player. */
const unseen = new Set<HTMLElement>();

/** Answers that hold only while there is a reason for them. */
const reasons = new Map<HTMLElement, { text: string; problem: () => string }>();

/** Where the last click is answered. */
let newest: HTMLElement | undefined;

export function answerTo(control: Element): Answer {
  const name = nameOf(control);
  let line: HTMLElement | undefined;
  const click: Answer = {
    tell(told) {
      const isFirst = !line;
      // The control may have been drawn anew since.
      if (!line?.isConnected) line = lineBeside(control);
      const answer = line;
      keepInSight(() => write(answer, told, name, click), answer);
      if (!isFirst) return;
      newest = answer;
      answer.scrollIntoView({ block: "nearest" });
    },
  };
  return click;
}

/** No answer that grows pushes the newest one, or else its own end, out of the player's sight. */
function keepInSight(change: () => void, changing: HTMLElement): void {
  const seen = [newest, changing].find((line) => line && beginsInSight(line));
  change();
  seen?.scrollIntoView({ block: "nearest" });
}

/** For what no click has brought about. */
export function answerIn(line: HTMLElement): Answer {
  const answer: Answer = { tell: (told) => write(line, told, "", answer) };
  return answer;
}

function beginsInSight(line: HTMLElement): boolean {
  const { left, top } = line.getBoundingClientRect();
  return line.contains(document.elementFromPoint(left + 1, top + 1));
}

/** As the player reads it where he clicks. */
const nameOf = (control: Element): string =>
  control.ariaLabel ||
  (control instanceof HTMLButtonElement ? withoutSwitchState(originalText(control)) : "");

/** Quick clicks on neighbours share a line: for so long, none takes the other's answer away. */
const RECENT_MS = 5000;

const toldAt = new WeakMap<Node, number>();

/** Those that say why a click has come to nothing, by the click. */
const refusals = new WeakMap<Element, Answer>();

/** Where this click is answered: in the place of one before it on the same control, unless that has just failed. */
function entryOf(line: HTMLElement, name: string, click: Answer): HTMLElement | undefined {
  const entries = line.querySelectorAll<HTMLElement>(`:scope > [data-of="${CSS.escape(name)}"]`);
  return [...entries].findLast((entry) => (refusals.get(entry) ?? click) === click);
}

function write(line: HTMLElement, told: Told, name: string, click: Answer): void {
  const { text, kind = "", isData, details, problem, isOpen, stop } = told;
  const now = performance.now();
  const own = entryOf(line, name, click);
  for (const node of [...line.childNodes]) {
    if (node !== own && now - (toldAt.get(node) ?? Number.NEGATIVE_INFINITY) > RECENT_MS) node.remove();
  }
  const answer = own ?? document.createElement("span");
  answer.dataset.of = name;
  answer.className = kind;
  toldAt.set(answer, now);
  if (kind === "ok" || isOpen) refusals.delete(answer);
  else refusals.set(answer, click);
  if (problem) reasons.set(answer, { text, problem });
  else reasons.delete(answer);
  // The same words again would be read aloud again.
  if (stop || originalText(answer) !== [name, text, details].filter(Boolean).join(" ")) {
    const parts = [
      name && part("b", name),
      text && part("span", text, isData),
      details && part("span", details, true),
      stop && stopButton(stop),
    ].filter((part) => part instanceof Element);
    answer.replaceChildren(...parts.flatMap((part, at) => (at ? [" ", part] : [part])));
  }
  if (!own) line.append(answer);
  takeKindOf(answer, line);
  if (!line.checkVisibility()) unseen.add(line);
}

function part(tag: string, text: string, isData = false): HTMLElement {
  const element = document.createElement(tag);
  element.textContent = text;
  element.toggleAttribute("data-i18n-skip", isData);
  return element;
}

function takeKindOf(answer: Element | null, line: HTMLElement): void {
  line.classList.remove(...KINDS);
  if (answer?.className) line.classList.add(answer.className);
}

function stopButton(stop: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.className = "plain";
  button.textContent = "Cancel";
  button.addEventListener("click", stop);
  return button;
}

/** Right below the controls that stand on one line with it. */
function lineBeside(control: Element): HTMLElement {
  const ready = control.closest("[data-answers]")?.querySelector<HTMLElement>(`.${ANSWER}`);
  if (ready) return ready;
  const group = outermostGroup(control);
  let last = itemWith(control, group ?? control.closest(".panel, details, .stack"));
  if (group) {
    const { bottom } = last.getBoundingClientRect();
    const isOnTheSameLine = (next: Element | null): next is Element =>
      next !== null && !next.matches(`.${ANSWER}`) && next.getBoundingClientRect().top < bottom;
    while (isOnTheSameLine(last.nextElementSibling)) last = last.nextElementSibling;
  }
  const next = last.nextElementSibling ?? group?.nextElementSibling;
  if (next instanceof HTMLElement && next.matches(`.${ANSWER}`)) return next;
  const line = document.createElement("p");
  line.className = `line ${ANSWER}`;
  line.role = "status";
  last.after(line);
  made.add(line);
  return line;
}

function outermostGroup(control: Element): Element | undefined {
  let found: Element | undefined;
  for (let at = control.parentElement; at && !at.matches(".panel"); at = at.parentElement) {
    if (at.matches(GROUPS)) found = at;
  }
  return found;
}

/** What the place consists of: the one that holds the control. */
function itemWith(control: Element, place: Element | null): Element {
  let item = control;
  while (item.parentElement && item.parentElement !== place) item = item.parentElement;
  return item;
}

/** A reason may have gone with each status, and with each choice of a player. */
export function reviewAnswers(): void {
  for (const [answer, { text, problem }] of reasons) {
    if (problem() === text) continue;
    reasons.delete(answer);
    const line = answer.parentElement;
    answer.remove();
    if (line) takeKindOf(line.lastElementChild, line);
  }
}

/** Elsewhere, an answer from here would be one to nothing. Its line stays: the command may still be on its way. */
function forgetAnswers(): void {
  for (const line of made) {
    if (!line.isConnected) made.delete(line);
    else if (!unseen.has(line) && !line.querySelector("button")) line.replaceChildren();
  }
  // Once the page is arranged.
  requestAnimationFrame(() => {
    for (const line of unseen) if (line.checkVisibility()) unseen.delete(line);
  });
}

export function wireAnswers(): void {
  onTabShown(forgetAnswers);
  window.addEventListener("zorv-targets-changed", reviewAnswers);
}
