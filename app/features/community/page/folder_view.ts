/** Draws the folder of the library that the player looks at. */

import { html, nothing, render } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { countedItems, setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { learnFacts, selectionChanged } from "../../saved_items/page/index.ts";
import type { CommunityFolderReply } from "../shared/index.ts";
import { itemTile, type ShownItem, shownItem } from "./item_tile.ts";

interface OpenFolder extends CommunityFolderReply {
  /** One of the player's own submissions. */
  isOwn: boolean;
}

export const folderEls = elementGroup({
  communityPreviewTitle: "h3",
  communityPreviewStatus: "p",
  communitySelection: "div",
  communitySelectedCount: "p",
  communityPreviewItems: "div",
  communitySelectionStatus: "p",
  communityDestination: "input",
  communityImportBtn: "button",
  communityCopyBtn: "button",
  communityWithdrawBtn: "button",
  communityCopyStatus: "p",
});
const els = folderEls;

export const openState = stateSlice({
  communityFolder: undefined as OpenFolder | undefined,
  /** The selected items, by their places in the folder. */
  communityTicked: new Set() as ReadonlySet<number>,
});

export const isApproved = (): boolean => openState.communityFolder?.status === "approved";

const ITEMS_AT_ONCE = 100;

/** Those that are drawn. */
let items: readonly ShownItem[] = [];

/** From its beginning, and with nothing selected. */
export function showFolder(open: OpenFolder): void {
  show(open);
  els.communityPreviewTitle.textContent = open.folder.title;
  setTexts(els.communityPreviewStatus, factsOf(open), "");
}

export function showNoFolder(): void {
  show(undefined);
  els.communityPreviewTitle.textContent = "Select a folder";
  const invitation = "Select items from an approved folder to send them, or save a local copy.";
  setLine(els.communityPreviewStatus, invitation);
}

function show(open: OpenFolder | undefined): void {
  openState.communityFolder = open;
  openState.communityTicked = new Set();
  items = [];
  showMoreItems();
  els.communityPreviewItems.scrollTop = 0;

  // What they say is about the one before.
  for (const line of [els.communitySelectionStatus, els.communityCopyStatus]) setLine(line, "");
  const isPublic = isApproved();
  els.communityPreviewTitle.toggleAttribute("data-i18n-skip", open !== undefined);
  els.communitySelection.hidden = !isPublic;
  els.communitySelectedCount.hidden = !isPublic;
  els.communityDestination.value = open?.folder.title ?? "";
  els.communityImportBtn.disabled = !isPublic;
  els.communityCopyBtn.disabled = !isPublic;
  els.communityWithdrawBtn.hidden = !open?.isOwn || open.status === "withdrawn";
}

function factsOf({ folder, status, oversized_count, review_note }: OpenFolder): string[] {
  return [
    `Submitted by ${folder.creator}.`,
    `${countedItems(folder.items.length)}.`,
    status === "approved" ? "" : `Status: ${status}.`,
    review_note ? `Review: ${review_note}` : "",
    oversized_count ? `${oversized_count} oversized codes cannot currently be delivered.` : "",
  ].filter(Boolean);
}

export function showMoreItems(): void {
  const { folder, presentations = [] } = openState.communityFolder ?? {};
  const first = items.length;
  const more = folder?.items.slice(first, first + ITEMS_AT_ONCE) ?? [];
  items = [...items, ...more.map((item, at) => shownItem(item, presentations[first + at]))];
  drawItems();
  void learnFacts(more);
}

/** After each change of the selection. */
export function drawItems(): void {
  const { communityFolder: open, communityTicked: ticked } = openState;
  const all = open?.folder.items.length ?? 0;
  const isOffered = isApproved();
  const tiles = items.map((item, at) => itemTile(item, at, { isTicked: ticked.has(at), isOffered }));
  const more =
    items.length < all ? html`<button id="communityPreviewMore">Show more items</button>` : nothing;
  const notes = open?.folder.description ? notesOf(open.folder.description) : nothing;
  render(keyed(open?.id, html`${notes}<ul data-one-stop>${tiles}</ul>${more}`), els.communityPreviewItems);
  setLine(els.communitySelectedCount, `${ticked.size} / ${all} selected`);
  selectionChanged();
}

const notesOf = (description: string) => html`<details open>
  <summary>Folder notes</summary>
  <p id="communityPreviewDescription" data-i18n-skip>${description}</p>
</details>`;
