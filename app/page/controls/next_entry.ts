const isNumber = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "number";

/**
 * Whoever clicks into a number that is filled in wants another one: what he types takes its place.
 * His second click puts the cursor where he wants to mend something.
 */
export function wireNextEntry(): void {
  /** What he has come to, also back from the game, or is done with once he has pressed Enter. */
  let entered: EventTarget | null = null;
  const enter = ({ target }: Event): void => {
    entered = target;
  };
  document.addEventListener("focus", enter, { capture: true });
  document.addEventListener("keydown", ({ key, target }) => {
    entered = key === "Enter" ? target : null;
  });
  document.addEventListener("mousedown", ({ target }) => {
    // What is marked from before would lose that as the click ends.
    if (isNumber(target)) getSelection()?.removeAllRanges();
  });
  document.addEventListener("click", ({ target }) => {
    if (target !== entered) return;
    entered = null;
    // Whoever has drawn over a part of it means that.
    if (isNumber(target) && !getSelection()?.toString()) target.select();
  });
}
