import { attempt } from "../attempt.ts";

/** All that reacts to a click as a whole: the browser's own controls, and what has been bound here. */
const reacting = ["button", "a", "summary", "input", "select", "textarea"];

/** What a click on it is for. */
export const controlOf = (target: Element): Element =>
  target.closest("label")?.control ?? target.closest(reacting.join()) ?? target;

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
