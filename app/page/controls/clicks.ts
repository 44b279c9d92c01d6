import { attempt } from "../attempt.ts";

/** All that reacts to a click as a whole: the browser's own controls, and what has been bound here. */
const reacting = ["button", "a", "summary", "input", "select", "textarea"];

/**
 * Binds a whole family of controls, also those that are drawn later. What the control stands for is in its
 * attributes, read at the click.
 */
export function onClick(selector: string, run: Run): void {
  reacting.push(selector);
  document.addEventListener("click", (event) => {
    const control = event.target instanceof Element && event.target.closest<HTMLElement>(selector);
    if (control) void attempt(`${selector} failed`, () => run(control, event));
  });
}

type Run = (control: HTMLElement, event: MouseEvent) => unknown;

/** For what is done at once and whole, such as saving a form: whoever double-clicks there means it once. */
export const once =
  (run: Run): Run =>
  (control, event) =>
    event.detail < 2 && run(control, event);

interface Thing {
  element: Element;
  /** What the attributes of its row say: a list may show the next row in the elements of the last one. */
  of: string;
}

const controlAt = (target: Element): Element =>
  target.closest("label")?.control ?? target.closest(reacting.join()) ?? target;

function thingAt(target: EventTarget | null): Thing | undefined {
  if (!(target instanceof Element)) return;
  const element = controlAt(target);
  const rows: DOMStringMap[] = [];
  for (let row: Element | null = element; row && !row.matches("[data-zorv-panel]"); row = row.parentElement) {
    if (row instanceof HTMLElement) rows.push(row.dataset);
  }
  return { element, of: JSON.stringify(rows) };
}

const isSame = (one: Thing | undefined, other: Thing | undefined): boolean =>
  one?.of === other?.of &&
  // A list that is drawn anew has its old buttons in new elements.
  (one?.element === other?.element || Boolean(other?.element.isEqualNode(one?.element ?? null)));

/** Where the player has clicked last: he may click there again, whatever has come there since. */
let lastClick: MouseEvent | undefined;

/** How far below the last click something ends; 0 unless it lies there, or nearly. */
export function depthUnderClick(element: Element): number {
  if (!lastClick) return 0;
  const { clientX: x, clientY: y } = lastClick;
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const isNear = x > left - NEAR_PX && x < right + NEAR_PX && y > top - NEAR_PX && y < bottom + NEAR_PX;
  return isNear ? bottom + NEAR_PX - y : 0;
}

/** As long as one needs to see what has come under the pointer, and to mean it. */
const SEEN_MS = 700;
/** Nobody holds a mouse quite still. */
const STILL_PX = 4;
/** Still less does he who clicks in haste. */
const NEAR_PX = 16;

/** As long as a finger is on its way: it means what was there before. */
const ON_ITS_WAY_MS = 300;

/** When the finger came down that presses now; a mouse has seen what is under it. */
let touchedAt: number | undefined;

const isTooNewToMean = (since: number): boolean =>
  touchedAt !== undefined && touchedAt - since < ON_ITS_WAY_MS;

/** Whatever opens begins an animation then (`arrives` in `elements.css`). */
const hasOnlyJustCome = ({ target }: Event): boolean => {
  const place = target instanceof Element && target.closest("dialog, .send");
  const begun = place ? place.getAnimations() : [];
  return begun.some(({ startTime }) => isTooNewToMean(Number(startTime ?? touchedAt)));
};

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

/** A finger on its way to a button comes down on what has moved there since. */
function isMovedUnder({ target, clientX, clientY }: MouseEvent): boolean {
  if (!moved || !isTooNewToMean(moved.at)) return false;
  if (!(target instanceof Element && moved.part.contains(target))) return false;
  const meant = document.elementFromPoint(clientX, clientY - moved.by);
  return !meant || controlAt(meant) !== controlAt(target);
}

/**
 * Whoever clicks again in the same place means what he has hit first. Something else may have come under the pointer
 * since, such as "Continue" where "Stop" was, or an item where a question was: nothing happens to it before he could
 * have seen it, and as long as he goes on clicking, he has not looked.
 */
export function wireClicks(): void {
  /** Where the last click was, until the player does anything else, and what it hit. */
  let place: MouseEvent | undefined;
  let meant: Thing | undefined;
  /** What is there now, and since when. */
  let under: Thing | undefined;
  let since = Number.NEGATIVE_INFINITY;

  const leave = (): void => {
    place = undefined;
  };
  const leaveBeyond =
    (most: number) =>
    ({ screenX, screenY }: MouseEvent): void => {
      if (place && Math.hypot(screenX - place.screenX, screenY - place.screenY) > most) leave();
    };
  const notice = (event: Event): void => {
    if (!place) return;
    // A finger never hits quite the same place, and what is beside it may have been there all the time.
    const isTouched = touchedAt !== undefined;
    const target = isTouched ? document.elementFromPoint(place.clientX, place.clientY) : event.target;
    const thing = thingAt(target);
    if (isSame(thing, under)) return;
    const isThere = thing?.element === under?.element;
    under = thing;
    // No event tells when an element has come to stand for something else, nor what comes while no finger is there.
    since = isThere || isTouched ? place.timeStamp : event.timeStamp;
    // An answer may have lain over it for a moment.
    if (isSame(thing, meant)) since = Number.NEGATIVE_INFINITY;
  };
  const check = (event: MouseEvent): void => {
    // The keyboard's clicks have no place.
    if (event.detail === 0) return;
    notice(event);
    lastClick = event;
    if (hasOnlyJustCome(event) || isMovedUnder(event) || (place && event.timeStamp - since < SEEN_MS)) {
      since = event.timeStamp;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (event.type === "click") {
      place = event;
      meant = thingAt(event.target);
      under = meant;
      since = Number.NEGATIVE_INFINITY;
    }
  };

  const markFinger = ({ pointerType, timeStamp }: PointerEvent): void => {
    touchedAt = pointerType === "touch" ? timeStamp : undefined;
    document.body.classList.toggle("by-finger", touchedAt !== undefined);
  };

  const options = { capture: true, passive: true };
  for (const name of ["pointerover", "pointermove"] as const)
    window.addEventListener(name, markFinger, options);
  window.addEventListener("pointermove", leaveBeyond(STILL_PX), options);
  // A finger comes down anywhere without having moved there, and never hits quite the same place.
  window.addEventListener("pointerdown", leaveBeyond(NEAR_PX), options);
  window.addEventListener("pointerover", notice, options);
  for (const name of ["wheel", "keydown"]) window.addEventListener(name, leave, options);
  // Some fields and lists react to the press itself, or to both clicks together.
  for (const name of ["mousedown", "click", "dblclick"] as const) {
    window.addEventListener(name, check, { capture: true });
  }

  // However long Enter is held, it presses a button once.
  const pressOnce = (event: KeyboardEvent): void => {
    const { target, key, repeat } = event;
    if (repeat && key === "Enter" && target instanceof HTMLButtonElement) event.preventDefault();
  };
  window.addEventListener("keydown", pressOnce, { capture: true });

  // What a form is for, its button or a listener does: sent by the browser, it would load the page anew. The forms of
  // questions are the browser's own way to close them.
  window.addEventListener("submit", (event) => {
    if (!(event.target as Element).matches("[method=dialog]")) event.preventDefault();
  });
}
