/** What one seldom needs of the header, behind one button. */

/** In their order; whatever the page does not have yet is passed over. */
const ITEMS = ["language", "walkthroughs", "developer-portal", "updates", "view-menu", "layout-mode"];

const named = (name: string) => document.querySelector<HTMLElement>(`.app-header [data-block="${name}"]`);

export function addAppMenu(): void {
  const menu = document.createElement("details");
  menu.className = "workspace-app-menu";
  const summary = document.createElement("summary");
  summary.textContent = "App";
  const body = document.createElement("div");
  body.className = "workspace-app-menu-body";
  body.append(...ITEMS.map(named).filter((item) => item !== null));
  menu.append(summary, body);
  document.querySelector(".header-main-actions")?.append(menu);

  const donations = named("support-development");
  if (donations) document.querySelector(".support-links")?.append(donations);

  for (const fold of document.querySelectorAll<HTMLDetailsElement>(".workspace-app-menu, .support-panel")) {
    closeLikeMenu(fold);
  }
}

function closeLikeMenu(menu: HTMLDetailsElement): void {
  for (const type of ["click", "focusin"]) {
    const leave = ({ target }: Event) => {
      if (target instanceof Node && !menu.contains(target)) menu.open = false;
    };
    // Before whatever is clicked: that may open the menu.
    document.addEventListener(type, leave, { capture: true });
  }
  // After a click on its text, the menu does not have the focus.
  document.addEventListener("keydown", ({ key }) => {
    if (key !== "Escape" || !menu.open) return;
    if (menu.contains(document.activeElement)) menu.querySelector("summary")?.focus();
    menu.open = false;
  });
}
