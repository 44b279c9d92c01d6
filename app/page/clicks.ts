import { attempt } from "./attempt.ts";

/**
 * Binds a whole family of controls, also those that are drawn later. What the control stands for is in its
 * attributes, read at the click.
 */
export function onClick(selector: string, run: (control: HTMLElement, event: MouseEvent) => unknown): void {
  document.addEventListener("click", (event) => {
    const control = event.target instanceof Element && event.target.closest<HTMLElement>(selector);
    if (control) void attempt(`${selector} failed`, () => run(control, event));
  });
}

const controlAt = ({ target }: Event): Element | null => {
  if (!(target instanceof Element)) return null;
  return target.closest("label")?.control ?? target.closest("button, a, summary, input, select, textarea");
};

/** As long as one needs to see what has come under the pointer, and to mean it. */
const SEEN_MS = 700;
/** Nobody holds a mouse quite still. */
const STILL_PX = 4;

/**
 * Whoever clicks again in the same place means what he has hit first. Something else may have come under the pointer
 * since, such as "Continue" where "Stop" was: it can't be pressed before he could have seen it.
 */
export function wireClicks(): void {
  /** Where the last click was, until the player does anything else. */
  let place: MouseEvent | undefined;
  let under: Element | null = null;
  let since = Number.NEGATIVE_INFINITY;

  const leave = (): void => {
    place = undefined;
  };
  const move = ({ screenX, screenY }: MouseEvent): void => {
    if (place && Math.hypot(screenX - place.screenX, screenY - place.screenY) > STILL_PX) leave();
  };
  const notice = (event: Event): void => {
    const control = controlAt(event);
    // A list that is drawn anew has its old buttons in new elements.
    if (control === under || (control && under?.isEqualNode(control))) return;
    under = control;
    since = performance.now();
  };
  const check = (event: MouseEvent): void => {
    // The keyboard's clicks have no place.
    if (event.detail === 0) return;
    if (place) notice(event);
    if (place && under && performance.now() - since < SEEN_MS) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    place = event;
    under = controlAt(event);
    since = Number.NEGATIVE_INFINITY;
  };

  const options = { capture: true, passive: true };
  window.addEventListener("pointermove", move, options);
  window.addEventListener("pointerover", notice, options);
  for (const name of ["wheel", "keydown"]) window.addEventListener(name, leave, options);
  window.addEventListener("click", check, { capture: true });
}
