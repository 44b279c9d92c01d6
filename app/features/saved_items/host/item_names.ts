import { log } from "../../../host/log.ts";
import { messageOf } from "../../../shared/errors.ts";
import { isItemSerial, LONGEST_SENT } from "../../../shared/item_serial.ts";
import type { itemResolver } from "../../item_resolver/host/index.ts";

export interface ItemSources extends Pick<ReturnType<typeof itemResolver>, "resolveSerialCardPayload"> {
  /** What lists of codes call them, by their codes. */
  catalogNames(serials: readonly string[]): Promise<Record<string, string>>;
}

/** By their codes. One whose name nobody knows is missing. */
export type NamesOfItems = (serials: readonly string[]) => Promise<ReadonlyMap<string, string>>;

const MOST_AT_ONCE = 40;

/** What the item catalog calls them, and what their cards say of the others. */
export const itemNames =
  ({ catalogNames, resolveSerialCardPayload }: ItemSources): NamesOfItems =>
  async (serials) => {
    const names = new Map(Object.entries(await catalogNames(serials)));
    const others = [...new Set(serials)].filter(
      (serial) => !names.has(serial) && serial.length <= LONGEST_SENT && isItemSerial(serial),
    );
    try {
      for (let at = 0; at < others.length; at += MOST_AT_ONCE) {
        const asked = others.slice(at, at + MOST_AT_ONCE);
        const { cards } = await resolveSerialCardPayload({ serials: asked });
        for (const [place, serial] of asked.entries()) {
          const card = cards[place]?.card;
          const name = card?.meta_ok && card.display_name.trim();
          if (name) names.set(serial, name);
        }
      }
    } catch (error) {
      // Without a name an item is saved as well.
      log(`Items could not be named: ${messageOf(error)}`);
    }
    return names;
  };
