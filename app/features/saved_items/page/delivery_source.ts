/** "Send selected items" sends what is selected in the view that the player sees. */

import { createListeners } from "../../../shared/listeners.ts";
import type { SerialBookmark } from "../shared/index.ts";

export type DeliveryItem = Pick<SerialBookmark, "name" | "group" | "serial">;

interface DeliverySource {
  /** As the player reads it: "Community library". */
  label: string;
  /** What is selected there; nothing at all while its view is hidden. */
  selection(): readonly DeliveryItem[] | undefined;
  /** What is ticked there. */
  chosen(): ReadonlySet<unknown>;
}

const sources: DeliverySource[] = [];
const listeners = createListeners<"selection">();

export const onSelectionChanged = (draw: () => void) => listeners.on("selection", draw);

/** For whoever has another selection now, or another view. */
export const selectionChanged = (): void => listeners.tell("selection");

/** The newest one is asked first. */
export function addDeliverySource(source: DeliverySource): void {
  sources.unshift(source);
  selectionChanged();
}

interface Delivered {
  label: string;
  items: readonly DeliveryItem[];
  chosen: ReadonlySet<unknown>;
}

/** What would be sent now, and from where. */
export function savedDelivery(): Delivered {
  for (const { label, selection, chosen } of sources) {
    const items = selection();
    if (items) return { label, items, chosen: chosen() };
  }
  return { label: "", items: [], chosen: new Set() };
}
