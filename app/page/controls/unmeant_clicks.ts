/**
 * Holds back what nobody can have meant:
 *
 * - Whoever clicks again in one place means what he has hit there. Something else may have come there since, such as
 *   "Continue" where "Stop" was, or an item where a question was: it takes a click only once he can have seen it.
 * - A finger means what was there when it set out, and not what the page has opened or moved there since.
 * - However long Enter is held, it presses a button once, also that of the form in which the player types.
 */

import { controlOf } from "./clicks.ts";

/** As long as one needs to see what has come under the pointer, and to mean it. */
const SEEN_MS = 700;
/** As long as a finger is on its way. */
const ON_ITS_WAY_MS = 300;
/** Nobody holds a mouse quite still. */
const STILL_PX = 4;
/** Still less does he who clicks in haste, or a finger. */
const NEAR_PX = 16;

const controlAt = (x: number, y: number): Element =>
  controlOf(document.elementFromPoint(x, y) ?? document.body);

interface Thing {
  control: Element;
  /** What its own attributes say, and its row's: a list may show the next row in the elements of the last one. */
  of: readonly string[];
}

function thingAt({ clientX, clientY }: MouseEvent): Thing {
  const control = controlAt(clientX, clientY);
  const of: string[] = [];
  for (let row: Element | null = control; row && !row.matches("[data-zorv-panel]"); row = row.parentElement) {
    if (row instanceof HTMLElement) of.push(JSON.stringify(row.dataset));
  }
  return { control, of };
}

/** Each row of a list has the same buttons, and one that is drawn anew has them in new elements. */
const isAlike = (one: Thing, other: Thing): boolean =>
  one.of[0] === other.of[0] && (one.control === other.control || one.control.isEqualNode(other.control));

const isSame = (one: Thing, other: Thing): boolean =>
  isAlike(one, other) && one.of.join() === other.of.join();

interface Place {
  click: MouseEvent;
  hit: Thing;
  /** What is there now, and since when. */
  now: Thing;
  since: number;
}

/** Where the player has clicked last, until he does anything else. */
let place: Place | undefined;

const isUnseen = ({ timeStamp }: MouseEvent): boolean =>
  place !== undefined && timeStamp - place.since < SEEN_MS && !isSame(thingAt(place.click), place.hit);

const isThere = ({ click }: Place, { pointerType, screenX, screenY }: PointerEvent): boolean => {
  const way = Math.hypot(screenX - click.screenX, screenY - click.screenY);
  return way <= (pointerType === "touch" ? NEAR_PX : STILL_PX);
};

/** Also a mouse that lies still comes over what has come below it. For a finger, all is as old as the last click. */
function meet(event: PointerEvent): void {
  if (!place || event.pointerType === "touch" || !isThere(place, event)) return;
  const { now } = place;
  place.now = thingAt(event);
  // What is only drawn anew has been there before, and so has what he moves about in.
  if (place.now.control !== now.control && !isSame(place.now, now)) place.since = event.timeStamp;
}

/** When the finger came down that presses now; a mouse has seen what is under it. */
let touchedAt: number | undefined;

/** What the page has moved up by itself, and how far. */
let moved: { part: Element; by: number; at: number } | undefined;

const noteMove = (part: Element, by: number): void => {
  if (by) moved = { part, by, at: performance.now() };
};

/** Brings into sight what the player is to read, also while he goes on pressing. */
export function scrollToRead(line: Element): void {
  const tops = new Map<Element, number>();
  for (let part = line.parentElement; part; part = part.parentElement) tops.set(part, part.scrollTop);
  line.scrollIntoView({ block: "nearest" });
  for (const [part, top] of tops) noteMove(part, part.scrollTop - top);
}

/** For what may change the lines above this part of the page. */
export function changeAbove(part: Element, change: () => void): void {
  const { top } = part.getBoundingClientRect();
  change();
  noteMove(part, top - part.getBoundingClientRect().top);
}

function hasComeUnderFinger({ clientX, clientY }: MouseEvent): boolean {
  if (touchedAt === undefined) return false;
  const setOut = touchedAt - ON_ITS_WAY_MS;
  const control = controlAt(clientX, clientY);
  // Whatever opens begins an animation then (`arrives` in `elements.css`).
  const opening = control.closest("dialog, .send")?.getAnimations() ?? [];
  if (opening.some(({ startTime }) => startTime === null || Number(startTime) > setOut)) return true;
  if (!moved || moved.at < setOut || !moved.part.contains(control)) return false;
  return controlAt(clientX, clientY - moved.by) !== control;
}

let lastClick: MouseEvent | undefined;

/** How far below the last click something ends; 0 unless it lies there, or nearly. */
export function depthUnderClick(element: Element): number {
  if (!lastClick) return 0;
  const { clientX: x, clientY: y } = lastClick;
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const isNear = x > left - NEAR_PX && x < right + NEAR_PX && y > top - NEAR_PX && y < bottom + NEAR_PX;
  return isNear ? bottom + NEAR_PX - y : 0;
}

function check(event: MouseEvent): void {
  // The keyboard's clicks have no place.
  if (event.detail === 0) return;
  lastClick = event;
  if (isUnseen(event) || hasComeUnderFinger(event)) {
    event.preventDefault();
    event.stopImmediatePropagation();
    // As long as he goes on clicking, he has not looked, unless he takes one row after the other out of a list.
    if (place && !isAlike(thingAt(place.click), place.hit)) place.since = event.timeStamp;
  } else if (event.type === "click") {
    const hit = thingAt(event);
    place = { click: event, hit, now: hit, since: event.timeStamp };
  }
}

export function wireUnmeantClicks(): void {
  const noteFinger = ({ pointerType, timeStamp }: PointerEvent): void => {
    touchedAt = pointerType === "touch" ? timeStamp : undefined;
    document.body.classList.toggle("by-finger", touchedAt !== undefined);
  };
  const leave = (event: Event): void => {
    if (place && !(event instanceof PointerEvent && isThere(place, event))) place = undefined;
  };
  const options = { capture: true, passive: true };
  for (const name of ["pointerover", "pointermove", "pointerdown"] as const) {
    window.addEventListener(name, noteFinger, options);
  }
  window.addEventListener("pointerover", meet, options);
  for (const name of ["pointermove", "pointerdown", "wheel", "keydown"]) {
    window.addEventListener(name, leave, options);
  }
  // Some fields and lists react to the press itself, or to both clicks together.
  for (const name of ["mousedown", "click", "dblclick"] as const) {
    window.addEventListener(name, check, { capture: true });
  }

  // In a longer text, it goes on to new lines.
  const pressOnce = (event: KeyboardEvent): void => {
    const { target, key, repeat } = event;
    if (repeat && key === "Enter" && !(target instanceof HTMLTextAreaElement)) event.preventDefault();
  };
  window.addEventListener("keydown", pressOnce, { capture: true });

  // What a form is for, its button or a listener does: sent by the browser, it would load the page anew. The forms of
  // questions are the browser's own way to close them.
  window.addEventListener("submit", (event) => {
    if (!(event.target as Element).matches("[method=dialog]")) event.preventDefault();
  });
}
