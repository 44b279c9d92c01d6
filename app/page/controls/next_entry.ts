/**
 * Whoever clicks into a search or a number that he has filled in before wants another one: what he types takes its place.
 * His second click puts the cursor where he wants to mend something.
 */
export function wireNextEntry(): void {
  let entered: HTMLInputElement | undefined;
  document.addEventListener("mousedown", ({ target }) => {
    const isNext = target instanceof HTMLInputElement && /^(search|number)$/.test(target.type);
    entered = isNext && target !== document.activeElement ? target : undefined;
  });
  document.addEventListener("click", ({ target }) => {
    // Whoever has drawn over a part of it means that.
    if (entered && target === entered && !getSelection()?.toString()) entered.select();
  });
}

/**
 * For whoever chooses another category, map or the like after a search: where his word finds nothing there, it was for the
 * last one, and he sees all there is. `draw` gives how much it has found.
 */
export function drawChosen(search: HTMLInputElement, draw: () => number): void {
  if (draw() || !search.value) return;
  search.value = "";
  draw();
}
