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

/**
 * Whoever clicks twice means what he has hit first. Something else may have come under the pointer since: the second
 * click must not press it.
 */
export function wireClicks(): void {
  let hit: Element | null = null;
  const check = (event: MouseEvent): void => {
    const control = controlAt(event);
    if (event.detail === 1) hit = control;
    if (event.detail <= 1 || control === hit) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener("click", check, { capture: true });
}
