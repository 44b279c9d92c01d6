/** How an item of a shared folder looks. */

import { html, nothing } from "lit-html";
import {
  bindSavedCardTitle,
  itemArt,
  kindWithElement,
  rarityOf,
  savedItemCard,
} from "../../item_cards/page/index.ts";
import { factsOf } from "../../saved_items/page/index.ts";
import type { CommunityFolderPresentation, CommunityItem } from "../shared/index.ts";

export interface ShownItem {
  item: CommunityItem;
  /** What a catalog calls the item with this very code; empty where none has it. */
  catalogTitle: string;
  title: HTMLElement;
  card: HTMLElement;
}

/** Made once for each item: the card loads when it comes near to what the player sees. */
export function shownItem(
  item: CommunityItem,
  shown: CommunityFolderPresentation | null | undefined,
): ShownItem {
  const { title: name = item.name, title_source, image_url, image_source, serial_hash } = shown ?? {};
  const entry = { ...item, name, source: "Community folder", image_url, image_source };
  const card = savedItemCard({ ...entry, image_serial_hash: serial_hash });
  const title = document.createElement("strong");
  title.className = "cut";
  title.dataset.i18nSkip = "";
  bindSavedCardTitle(card, title, entry);
  return { item, title, card, catalogTitle: title_source === "QEB exact code match" ? name : "" };
}

interface Choice {
  isTicked: boolean;
  isOffered: boolean;
}

export const itemTile = (
  { item, catalogTitle, title, card }: ShownItem,
  at: number,
  { isTicked, isOffered }: Choice,
) => {
  const facts = factsOf(item);
  return html`<li class="item tile" data-rarity=${rarityOf(facts)}>
    <label>
      <input type="checkbox" data-i18n-skip aria-label=${item.name} data-community-item=${at} .checked=${isTicked} ?disabled=${!isOffered}>
    </label>
    ${itemArt(facts, card)}
    <div class="item-lines">
      ${title}<small class="cut" data-i18n-skip>${[kindWithElement(facts), item.folder].filter(Boolean).join(" · ")}</small>
      <b data-i18n-skip>${facts.level}</b>
    </div>
    <details>
      <summary>Show item code</summary>
      <div>${catalogTitle ? origin(item, catalogTitle) : nothing}<code>${item.serial}</code></div>
    </details>
  </li>`;
};

const origin = ({ name }: CommunityItem, catalogTitle: string) => html`<p>
  <span>QEB title · exact code match</span>
  ${name === catalogTitle ? nothing : html`· <span>Saved label:</span> <span data-i18n-skip>${name}</span>`}
</p>`;
