/** A fold that opens over the page: whoever does something else there is done with it. */
export function closeLikeMenu(menu: HTMLDetailsElement): void {
  for (const type of ["click", "focusin"]) {
    const leave = ({ target }: Event) => {
      // A tour shows it.
      if (menu.closest("[inert]")) return;
      // A question that it asks belongs to it.
      if (target instanceof Element && !menu.contains(target) && !target.closest("dialog")) menu.open = false;
    };
    // Before whatever is clicked: that may open the menu.
    document.addEventListener(type, leave, { capture: true });
  }
  // What is clicked in a frame is heard there alone.
  window.addEventListener("blur", () => {
    if (document.activeElement instanceof HTMLIFrameElement && !menu.closest("[inert]")) menu.open = false;
  });
  // After a click on its text, the menu does not have the focus.
  document.addEventListener("keydown", ({ key }) => {
    if (key !== "Escape" || !menu.open) return;
    // It answers the question alone, and the player is back at what has asked it.
    if (document.querySelector("dialog:modal")) return;
    if (menu.contains(document.activeElement)) menu.querySelector("summary")?.focus();
    menu.open = false;
  });
}
