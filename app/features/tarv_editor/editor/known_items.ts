/** What is known of the items that the page shows, by their codes. */

import type { EditorItem } from "../shared/editor_api.ts";
import { askEditor } from "./service.ts";

export const NOTHING_CHOSEN = "Build or choose one item first.";

const items = new Map<string, EditorItem>();

export function remember(found: readonly EditorItem[]): void {
  for (const item of found) items.set(item.code, item);
}

export const itemOf = (code: string): EditorItem | undefined => items.get(code);

/** The items of codes or texts, with another level if one is given. Fails if one of them is no item. */
export async function readItems(sources: string | readonly string[], level?: number): Promise<EditorItem[]> {
  const { items } = await askEditor("read_items", { items: sources, ...(level !== undefined && { level }) });
  const at = items.findIndex(({ problem }) => problem);
  const problem = items[at]?.problem;
  if (problem) throw new Error(items.length > 1 ? `Item ${at + 1}: ${problem}` : problem);
  remember(items);
  return items;
}

/** "Legendary · Vladof SMG"; empty for an item that the data lacks. */
export const factsOf = (item: EditorItem | undefined): string =>
  [item?.rarity, item?.type].filter(Boolean).join(" · ");

/** What the player calls it. */
export const nameOf = (item: EditorItem | undefined): string => item?.name || item?.type || "Unknown item";
