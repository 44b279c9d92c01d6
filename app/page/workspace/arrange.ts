import { html, render, type TemplateResult } from "lit-html";
import { type Arrangement, arrangements, type Piece } from "./arrangement.ts";
import { isShared } from "./routes.ts";

/** By name: looked for one by one, they would take longer than all the rest. */
const blocks = new Map<string, HTMLElement>();
const panels = new Map<string, HTMLElement>();

/** A panel without content is no block. */
const named = (name: string): HTMLElement | undefined => {
  const panel = panels.get(name);
  return blocks.get(name) ?? (panel?.hidden ? undefined : panel);
};

/** The blocks that a piece is about. */
function blocksOf(piece: Piece): readonly string[] {
  if (typeof piece === "string") return [piece];
  if ("actions" in piece) return piece.actions;
  if ("holds" in piece) return piece.holds.flatMap(blocksOf);
  return "around" in piece ? [piece.around] : [];
}

/** A piece without blocks belongs to what it stands beside. */
const isThere = (pieces: readonly Piece[]): boolean => {
  const names = pieces.flatMap(blocksOf);
  return !names.length || names.some(named);
};

/** Out of its old place, and that one with it if it has become empty. */
function take(name: string): HTMLElement | undefined {
  const block = named(name);
  let place = block?.parentElement ?? null;
  block?.remove();
  while (place && !place.childElementCount && place.tagName !== "SECTION") {
    const emptied: HTMLElement = place;
    place = place.parentElement;
    emptied.remove();
  }
  return block;
}

/** Where a block has places for others, by their names. */
function filled(block: HTMLElement | undefined): HTMLElement | undefined {
  for (const place of block?.querySelectorAll<HTMLElement>("[data-holds]") ?? []) {
    place.replaceWith(take(place.dataset.holds ?? "") ?? "");
  }
  return block;
}

function draw(piece: Piece): TemplateResult | HTMLElement | undefined {
  if (typeof piece === "string") return filled(take(piece));
  if ("actions" in piece) return html`<div class="actions">${piece.actions.map(take)}</div>`;
  if ("note" in piece) return html`<p class="quiet">${piece.note}</p>`;
  if ("picker" in piece) return html`<div data-target-picker=${piece.picker}>${piece.label}</div>`;
  if ("holds" in piece) {
    return html`<details class=${piece.kind ?? ""} ?open=${piece.open}>
      <summary>${piece.fold} ${piece.about && html`<span class="quiet">${piece.about}</span>`}</summary>
      ${drawAll(piece.holds)}
    </details>`;
  }
  const block = named(piece.around);
  if (block) {
    const fold = document.createElement("details");
    block.replaceWith(fold);
    render(html`<summary>${piece.fold}</summary>${block}`, fold);
  }
  return undefined;
}

const drawAll = (pieces: readonly Piece[]) => pieces.filter((piece) => isThere([piece])).map(draw);

function makePanel(
  panel: string,
  { title = "", searchAliases, isWide }: Arrangement,
  tab: string,
): HTMLElement {
  const section = document.createElement("section");
  section.className = "panel";
  section.dataset.zorvPanel = panel;
  if (isWide) section.dataset.workspaceWide = "";
  if (searchAliases) section.dataset.searchAliases = searchAliases;
  const heading = document.createElement("h2");
  section.append(heading);
  nameIt(section, title);
  document.getElementById(`tab-${tab}`)?.append(section);
  panels.set(panel, section);
  return section;
}

function nameIt(panel: HTMLElement, title: string): void {
  panel.dataset.zorvTitle = title;
  panel.querySelector("h2")?.replaceChildren(title);
}

function arrangeOne(arrangement: Arrangement): void {
  const { panel, tab = "boosting", pieces } = arrangement;
  if (!isThere(pieces)) return;
  const place = panel
    ? (panels.get(panel) ?? makePanel(panel, arrangement, tab))
    : document.getElementById(`tab-${tab}`);
  if (!place || place.hidden) return;
  render(drawAll(pieces), place);
}

export function arrangeControls(): void {
  for (const element of document.querySelectorAll<HTMLElement>("[data-block], [data-zorv-panel]")) {
    const { block, zorvPanel } = element.dataset;
    if (block) blocks.set(block, element);
    if (zorvPanel) panels.set(zorvPanel, element);
  }
  for (const arrangement of arrangements) arrangeOne(arrangement);
  for (const [name, panel] of panels) {
    const { workspaceTitle, workspaceWide } = panel.dataset;
    if (workspaceTitle) nameIt(panel, workspaceTitle);
    panel.classList.toggle("workspace-wide", workspaceWide !== undefined || isShared(name));
    // All that it had has gone elsewhere.
    if (panel.childElementCount < 2) panel.hidden = true;
  }
}
