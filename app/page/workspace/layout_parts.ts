/** The markup has what both layouts show. Each takes what is its own, before anything is bound to it. */

const all = (selector: string) => document.querySelectorAll<HTMLElement>(selector);

/**
 * What the classic layout has elsewhere moves there. It is one element for both, so that each name in the page, and what
 * the code knows by it, is there once.
 */
function fillPlaces(): void {
  const blocks = new Map(Array.from(all("[data-block]"), (block) => [block.dataset.block, block]));
  for (const place of all("[data-holds]")) {
    const names = place.dataset.holds?.split(" ") ?? [];
    place.replaceWith(...names.map((name) => blocks.get(name) ?? ""));
  }
}

export function keepPartsOf(layout: "workspace" | "classic"): void {
  if (layout === "classic") fillPlaces();
  const others = layout === "classic" ? "[data-only=workspace]" : "[data-only=classic], [data-holds]";
  for (const element of all(others)) element.remove();
  if (layout === "classic") return;
  for (const panel of all("[data-workspace-title]")) {
    const { workspaceTitle = "" } = panel.dataset;
    panel.dataset.zorvTitle = workspaceTitle;
    panel.querySelector("h2")?.replaceChildren(workspaceTitle);
  }
}
