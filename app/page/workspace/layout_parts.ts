/** The markup has what both layouts show. Each takes what is its own, before anything is bound to it. */

const all = (selector: string) => document.querySelectorAll<HTMLElement>(selector);

function remove(selector: string): void {
  for (const element of all(selector)) element.remove();
}

/**
 * What this layout has on other panels moves there. Such an element is there once for both layouts, and so is each name
 * by which the code knows it.
 */
export function keepClassicParts(): void {
  const blocks = new Map(Array.from(all("[data-block]"), (block) => [block.dataset.block, block]));
  for (const place of all("[data-holds]")) {
    const names = place.dataset.holds?.split(" ") ?? [];
    place.replaceWith(...names.map((name) => blocks.get(name) ?? ""));
  }
  remove("[data-only=workspace]");
}

export function keepWorkspaceParts(): void {
  remove("[data-only=classic], [data-holds]");
  for (const panel of all("[data-workspace-title]")) {
    const { workspaceTitle = "" } = panel.dataset;
    panel.dataset.zorvTitle = workspaceTitle;
    panel.querySelector("h2")?.replaceChildren(workspaceTitle);
  }
}
