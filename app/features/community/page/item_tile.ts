/** How an item of a shared folder looks. */

import { html, nothing } from "lit-html";
import { bindSavedCardTitle, savedItemCard } from "../../item_cards/page/index.ts";
import type { CommunityFolderPresentation, CommunityItem } from "../shared/index.ts";

export interface ShownItem {
  item: CommunityItem;
  /** Where its title comes from; empty for the one that it was shared with. */
  titleSource: string;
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
  title.dataset.i18nSkip = "";
  bindSavedCardTitle(card, title, entry);
  return { item, title, card, titleSource: title_source === "QEB exact code match" ? name : "" };
}

interface Choice {
  isTicked: boolean;
  isOffered: boolean;
}

export const itemTile = (
  { item, titleSource, title, card }: ShownItem,
  at: number,
  { isTicked, isOffered }: Choice,
) => html`<li>
  <label class="check">
    <input type="checkbox" data-community-item=${at} .checked=${isTicked} ?disabled=${!isOffered}>
    ${title}
  </label>
  ${item.folder ? html`<p class="quiet" data-i18n-skip>${item.folder}</p>` : nothing}
  ${card}
  ${titleSource ? exactTitle(item, titleSource) : nothing}
  <details><summary>Show item code</summary><code>${item.serial}</code></details>
</li>`;

const exactTitle = ({ name }: CommunityItem, title: string) => html`<p class="quiet">
  <span>QEB title · exact code match</span>${
    name === title ? nothing : html` · <span>Saved label:</span> <span data-i18n-skip>${name}</span>`
  }
</p>`;
