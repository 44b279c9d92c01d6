/** What an item looks like in lists: its picture, and the few words by which one tells it from others. */

import { html, nothing, type TemplateResult } from "lit-html";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { itemDrawing } from "../shared/item_drawing.ts";
import { invDisplayName, kindOf, rarityOf } from "./card_facts.ts";

export function drawingOf(entry: unknown): string {
  const { item_type, type, category } = recordOf(entry);
  return itemDrawing([item_type, type, category].map((word) => textOf(word)).join(" "), rarityOf(entry));
}

/** The drawing is there at once; the picture of the item's own card takes its place when it comes. */
export const itemArt = (entry: unknown, card?: Element): TemplateResult =>
  html`<span class="art"><img src=${drawingOf(entry)} alt="">${card ?? nothing}</span>`;

interface ItemLines {
  name: string;
  kind: string;
  /** The number that counts here. */
  figure?: unknown;
}

export const itemLines = ({ name, kind, figure }: ItemLines): TemplateResult =>
  html`<strong class="cut" data-i18n-skip>${name}</strong>
    <small class="cut" data-i18n-skip>${kind}</small>
    <b data-i18n-skip>${figure ?? ""}</b>`;

/** "SMG · Fire": most guns do plain damage, so that says nothing. */
export function kindWithElement(entry: unknown): string {
  const { damage_type, element } = recordOf(entry);
  return [kindOf(entry), textOf(damage_type, element).replace(/^(kinetic|none)$/i, "")]
    .filter(Boolean)
    .join(" · ");
}

/** Of anything that the item tools or the game have described. */
export const linesOf = (entry: unknown): ItemLines => ({
  name: invDisplayName(entry),
  kind: kindWithElement(entry),
  figure: numberOf(recordOf(entry).level),
});
