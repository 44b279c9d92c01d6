/**
 * A button that can't be pressed while it works loses the focus, and from then on Enter would do nothing. It has the
 * focus back at the end, unless the player has gone on.
 */
export function wireBusyFocus(): void {
  let left: HTMLElement | undefined;
  window.addEventListener("focusout", ({ target }) => {
    if (target instanceof HTMLElement && target.matches(":disabled")) left = target;
  });
  for (const type of ["focusin", "pointerdown"]) {
    window.addEventListener(type, () => {
      left = undefined;
    });
  }
  new MutationObserver(() => {
    // Whoever has gone on in a frame of the page is not heard here.
    if (document.activeElement === document.body && left?.matches(":enabled"))
      left.focus({ preventScroll: true });
  }).observe(document.body, { subtree: true, attributeFilter: ["disabled"] });
}
