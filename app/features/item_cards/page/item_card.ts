/** The card of an item, wherever the page shows one. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { resolveOfflineCardMap } from "../../item_resolver/page/index.ts";
import { drawInFrame, frameOf, isFramed } from "./card_frame.ts";
import { type CardHost, showItemCard } from "./card_loader.ts";
import { attachCardPreview } from "./card_preview.ts";
import { fillLegacyBl4ItemCard } from "./fallback_card.ts";
import { wholeCardOf } from "./game_card.ts";

/** What each card shows, or will once it is drawn. */
export const shownEntries = new WeakMap<Element, unknown>();

/** Whatever has a code is shown as the game draws it; only the rest is drawn from what is known here. */
export function fillBl4ItemCard(host: CardHost, entry: unknown): CardHost {
  shownEntries.set(host, entry);
  host.hidden = !isRecord(entry);
  if (!isRecord(entry)) {
    host.replaceChildren();
    return host;
  }
  const drawByPage = (): void => {
    fillLegacyBl4ItemCard(host, entry);
    offerPreview(host, entry);
  };
  if (textOf(entry.serial)) showItemCard(host, entry);
  else if (isFramed(entry)) drawInFrame(host, entry, drawByPage);
  else fillLegacyBl4ItemCard(host, entry);
  offerPreview(host, entry);
  return host;
}

const offerPreview = (host: CardHost, entry: unknown): void =>
  attachCardPreview({
    host,
    entry,
    enlarged(picture) {
      if (picture instanceof HTMLImageElement) return wholeCardOf(picture) ?? copyOf(picture);
      return picture ? frameOf(entry) : cardInWords(entry);
    },
  });

/** With its measures, it has its height at once. */
function copyOf({ src, alt, naturalWidth, naturalHeight }: HTMLImageElement): HTMLImageElement {
  const copy = new Image(naturalWidth, naturalHeight);
  return Object.assign(copy, { referrerPolicy: "no-referrer", draggable: false, alt, src });
}

/** What an item does can be read without a picture: its code says more than a list keeps of it. */
function cardInWords(entry: unknown): HTMLElement {
  const item = recordOf(entry);
  const card = document.createElement("div");
  const draw = (facts: object) => fillLegacyBl4ItemCard(card, { label: item.name, ...item, ...facts });
  draw({});
  const code = textOf(item.serial);
  void resolveOfflineCardMap([code]).then((cards) => draw(cards.get(code) ?? {}));
  return card;
}
