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
