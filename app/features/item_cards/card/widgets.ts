/** The parts of a card that need more than their template's conditions. */

import type { NativeCardModel } from "../shared/card_model.ts";
import { gameMarkup } from "./game_markup.ts";

/** One to six pips. */
export function showRarity(pips: Element): void {
  const rarity = pips.parentElement?.getAttribute("oak-rarity") ?? "";
  const isShown = rarity !== "" && rarity !== "none";
  pips.classList.toggle("invisible", !isShown);
  if (isShown) pips.classList.add(rarity);
}

export function showFirmware(segments: Element, { firmwarecount = 0 }: NativeCardModel): void {
  for (const [index, pip] of segments.querySelectorAll(".firmware_bonus_piece").entries()) {
    pip.classList.toggle("active", firmwarecount > index);
    pip.classList.toggle("empty", firmwarecount <= index);
  }
}

function showIcon(card: Element, slot: string, element: string, isShown: boolean): void {
  const icon = card.querySelector(`.${slot} elemental-damagetype`);
  icon?.classList.toggle("invisible", !isShown);
  if (!isShown) return;
  const name = element.toLowerCase();
  const picture = icon?.querySelector(".damagetype_icon");
  // The template may show fire until it is told otherwise.
  picture?.classList.remove("fire", "tint-fire");
  picture?.classList.add(name, `tint-${name}`);
  icon?.querySelector(".damagetype_frame")?.classList.add("frame");
}

/** The icons of an item's elements, and what the first one does; with two elements they take turns. */
export function showElements(card: Element, model: NativeCardModel): void {
  if (model.cardisflipped) return;
  const { damagetype1: first, damagetype2: second, elementswapdelay: seconds } = model;
  const hasSecond = second !== "" && second !== first;
  showIcon(card, "item_card_element1", first, first !== "");
  showIcon(card, "item_card_element2", second, hasSecond);

  const present = (element: string, text: string): void => {
    if (!element) return;
    const backing = card.querySelector(".ic_element_backing");
    if (backing) backing.className = `ic_element_backing ${element}`;
    const line = card.querySelector(".item_card_element_text");
    if (!line) return;
    line.className = `item_card_element_text ${element}`;
    line.innerHTML = gameMarkup(text);
  };
  const presentFirst = () => present(first, model.elementtext);
  const presentSecond = () => present(second, model.secondelementtext);

  // Impact has no line of its own.
  let isFirst = first !== "impact";
  if (isFirst) presentFirst();
  else presentSecond();
  const takeTurns = first && hasSecond && ![first, second].includes("impact") && seconds > 0;
  if (!takeTurns) return;
  const turns = setInterval(() => {
    if (!card.isConnected) return clearInterval(turns);
    isFirst = !isFirst;
    if (isFirst) presentFirst();
    else presentSecond();
  }, seconds * 1000);
}

/** A picture has no keys to press: a prompt says what it would ask for. */
export class InputPrompt extends HTMLElement {
  /** The game's own scripts give it no others. */
  static observedAttributes =
    `key action submap hide_mkb hide_gamepad hidden_collapse force_keyboard force_gamepad
    max_num_glyph force_hold hold_duration_override disabled`.split(/\s+/);

  get wanted(): string {
    return this.getAttribute("action") || this.getAttribute("key") || "";
  }

  connectedCallback(): void {
    this.textContent = `[input: ${this.wanted || "unavailable"}]`;
  }

  attributeChangedCallback(): void {
    if (this.isConnected) this.connectedCallback();
  }
}
