/** The library's folders, and those that the player has submitted himself. */

import { html, nothing, render } from "lit-html";
import { markChosen } from "../../../page/controls/buttons.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { countedItems, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import type { CommunityFolderReply, CommunityFolderRow } from "../shared/index.ts";
import { askLibrary } from "./ask_library.ts";
import { createFolderListing, type PageStep } from "./folder_listing.ts";
import { folderEls, openState, showFolder, showNoFolder } from "./folder_view.ts";
import { showNext } from "./panel_steps.ts";

export const listEls = elementGroup({
  communityLibrary: "section",
  communitySearch: "input",
  communityStatus: "p",
  communityResults: "div",
  communityPages: "div",
  communityPreviousBtn: "button",
  communityMoreBtn: "button",
  communityLink: "input",
});
const els = listEls;
const { communityPreviewStatus } = folderEls;

type List = "all" | "mine";

/** What stands beside the list, or in its place where there is no room for both. */
export const reveal = (part: "folders" | "folder" | "share"): void => {
  els.communityLibrary.dataset.communityShows = part;
};

export const isSharing = (): boolean => els.communityLibrary.dataset.communityShows === "share";

const listState = stateSlice({
  communityList: "all" as List,
  communityRows: [] as readonly CommunityFolderRow[],
});

const hasRows = (): boolean => listState.communityRows.length > 0;

/** The library's folders are there, and neither the player's submissions nor the form in their place. */
export const hasFolders = (): boolean => hasRows() && listState.communityList === "all" && !isSharing();

const REST_MS = 250;
/** The search for what has just been typed. */
let due: number | undefined;

function dropSearch(): void {
  clearTimeout(due);
  due = undefined;
}

const listing = createFolderListing();

export function listFolders(step: PageStep): Promise<void> {
  dropSearch();
  reveal("folders");
  if (!hasRows()) setLine(els.communityStatus, "Loading folders…");
  return showNext("list", els.communityStatus, async () => {
    const rows = await listing.list(step, getValue(els.communitySearch));
    showList("all", rows);
    const told = `${rows.length} folder(s) on this page.`;
    setLine(els.communityStatus, rows.length ? told : "No folders found.");
  });
}

/** Once the player rests in his typing. */
export function searchSoon(): void {
  dropSearch();
  due = window.setTimeout(() => listFolders("start"), REST_MS);
}

export function listSubmissions(): Promise<void> {
  dropSearch();
  return showNext("list", els.communityStatus, async () => {
    const rows = await submissions();
    showList("mine", rows);
    const told = "Select a submission to refresh its status. A sending entry can be safely retried.";
    setLine(els.communityStatus, rows.length ? told : "You have not shared a folder yet.");
  });
}

export function showSubmissions(): Promise<void> {
  reveal("folders");
  return listSubmissions();
}

/** The newest first. */
const submissions = async (): Promise<CommunityFolderRow[]> =>
  (await askLibrary("mine")).submissions.toReversed();

function showList(list: List, rows: readonly CommunityFolderRow[]): void {
  Object.assign(listState, { communityList: list, communityRows: rows });
  markChosen("data-community-list", list);
  els.communityPages.hidden = list === "mine" || !(listing.hasPrevious() || listing.hasNext());
  els.communityPreviousBtn.disabled = !listing.hasPrevious();
  els.communityMoreBtn.disabled = !listing.hasNext();
  closeFolder();
  els.communityResults.scrollTop = 0;
}

const drawRows = () => render(listState.communityRows.map(row), els.communityResults);

function row({ id, title, creator, item_count, status }: CommunityFolderRow) {
  const isOpen = openState.communityFolder?.id === id;
  return html`<button data-community-folder=${id} aria-current=${isOpen}>
    <strong data-i18n-skip>${title}</strong>
    <span>
      ${creator ? html`<span data-i18n-skip>${creator}</span> ·` : nothing}
      ${item_count === undefined ? nothing : html`<span>${countedItems(item_count)}</span>`}
      ${status === "approved" && listState.communityList === "all" ? nothing : html`<span>${status}</span>`}
    </span>
  </button>`;
}

function closeFolder(): void {
  showNoFolder();
  drawRows();
}

export function backToList(): void {
  closeFolder();
  reveal("folders");
}

/** Whoever has clicked on means this one, and would send, save or withdraw the one before. */
function awaitFolder(): void {
  closeFolder();
  setLine(communityPreviewStatus, "Loading folder preview…");
}

function openFolder(
  ask: () => Promise<CommunityFolderReply>,
  isOwn: boolean,
  status = communityPreviewStatus,
): Promise<void> {
  // Later, the list would close it again.
  if (due !== undefined) void listFolders("start");
  reveal("folder");
  awaitFolder();
  return showNext("folder", status, async () => {
    // One that was on its way may have come meanwhile.
    awaitFolder();
    const folder = await ask().catch((error) => {
      closeFolder();
      throw error;
    });
    showFolder({ ...folder, isOwn });
    if (listState.communityList === "mine") listState.communityRows = await submissions();
    drawRows();
  });
}

const openPublicFolder = (id: string) => openFolder(() => askLibrary("get", { id }), false);

/** One of which nobody knows whether it has arrived is sent again first. */
export const openSubmission = (id: string) =>
  openFolder(async () => {
    const isSending = async () =>
      (await submissions()).some((entry) => entry.id === id && entry.status === "sending");
    if (await isSending()) {
      await askLibrary("retry", { id }).catch(async (error) => {
        // Otherwise it has arrived meanwhile.
        if (await isSending()) throw error;
      });
    }
    return askLibrary("status", { id });
  }, true);

export const openRow = ({ dataset: { communityFolder: id = "" } }: HTMLElement) =>
  listState.communityList === "mine" ? openSubmission(id) : openPublicFolder(id);

/** A link that leads nowhere is still before the player: he may have copied half of it. */
export function openLink(): Promise<void> {
  setLine(els.communityStatus, "");
  const ask = () =>
    askLibrary("get", { id: getValue(els.communityLink) }).catch((error) => {
      reveal("folders");
      throw error;
    });
  return openFolder(ask, false, els.communityStatus);
}
