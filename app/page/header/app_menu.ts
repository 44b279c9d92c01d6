/** What one seldom needs of the header, behind one button. */

import { closeLikeMenu } from "../controls/close_like_menu.ts";

/** In their order; whatever the page does not have yet is passed over. */
const ITEMS = ["language", "walkthroughs", "developer-portal", "updates", "view-menu", "layout-mode"];

const named = (name: string) => document.querySelector<HTMLElement>(`.app-header [data-block="${name}"]`);

export function addAppMenu(hasViewMenu: boolean): void {
  const menu = document.createElement("details");
  menu.className = "workspace-app-menu";
  const summary = document.createElement("summary");
  summary.textContent = "App";
  const body = document.createElement("div");
  body.className = "workspace-app-menu-body";
  const items = ITEMS.filter((name) => hasViewMenu || name !== "view-menu").map(named);
  body.append(...items.filter((item) => item !== null));
  menu.append(summary, body);
  document.querySelector(".header-main-actions")?.append(menu);

  const donations = named("support-development");
  if (donations) document.querySelector(".support-links")?.append(donations);

  // The classic layout's View menu stays open: the player looks at what he changes there.
  const folds = document.querySelectorAll<HTMLDetailsElement>(".workspace-app-menu, .support-panel");
  for (const fold of folds) closeLikeMenu(fold);
}
