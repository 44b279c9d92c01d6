/** What the player picks of a shared folder, to send or to copy it. */

import { copyAndTell, setLine } from "../../../page/controls/lines.ts";
import { chosenBefore } from "../../../page/controls/list_selection.ts";
import { drawItems, folderEls, isApproved, openState } from "./folder_view.ts";

function select(places: Iterable<number>): void {
  openState.communityTicked = new Set(places);
  drawItems();
}

export function selectAllItems(): void {
  if (isApproved()) select(openState.communityFolder?.folder.items.keys() ?? []);
}

export const clearSelection = (): void => select([]);

export function tickItem({ target }: Event): void {
  if (!(target instanceof HTMLInputElement)) return;
  const { dataset, checked } = target;
  const place = Number(dataset.communityItem);
  const others = [...chosenBefore(openState.communityTicked, place)].filter((other) => other !== place);
  select(checked ? [...others, place] : others);
}

/** The whole tile is as good as its box. */
export function clickTile(tile: HTMLElement, { target }: MouseEvent): void {
  const isOwn = target instanceof Element && target.closest("label, button, details");
  if (!isOwn) tile.querySelector("input")?.click();
}

/** In the order of the folder, as the saved items deliver them. */
export function selectedItems() {
  const { communityFolder: open, communityTicked: ticked } = openState;
  if (!open) return [];
  const { title, items } = open.folder;
  return items.flatMap(({ name, serial }, at) => (ticked.has(at) ? { name, serial, group: title } : []));
}

export async function copySelectedCodes(): Promise<void> {
  const { communitySelectionStatus: status } = folderEls;
  const codes = selectedItems().map(({ serial }) => serial);
  if (!codes.length) return setLine(status, "Select items first.", "warning");
  const told = codes.length === 1 ? "Copied 1 item code." : `Copied ${codes.length} item codes.`;
  await copyAndTell(codes.join("\n"), status, told, "The item codes could not be copied.");
}
