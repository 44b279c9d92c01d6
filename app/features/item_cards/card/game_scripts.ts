/** The cards' folder may have the game's own scripts: what they find here in place of its engine, and who calls them. */

import type { NativeCardModel } from "../shared/card_model.ts";
import { asText } from "./game_markup.ts";
import { InputPrompt } from "./widgets.ts";

declare global {
  /** Turns the marks in the game's texts into HTML, and leaves all else in them as it is. */
  var MarkupMgr: { ResolveMarkupText(text: string): string } | undefined;
}
/** A class of one of these scripts, which is no property of the window. */
declare const MarkupManager: (new () => NonNullable<typeof MarkupMgr>) | undefined;

class GbxCustomElement extends HTMLElement {
  Init(): void {}
  Activate(): void {}
  connectedCallback(): void {}
}

/** Before the game's scripts run. */
export function standIn(): void {
  customElements.define("gbx-glyph", InputPrompt);
  Object.assign(globalThis, {
    GbxCustomElement,
    Widget_OakHUDWidgetBase: class extends GbxCustomElement {},
    TooltipMgr: {},
    LanguageSettings: { CurrentLangCode: "en", DisableNBSPMarkup: false },
  });
}

/** Once they have run. */
export function startScripts(): void {
  if (typeof MarkupManager === "function") globalThis.MarkupMgr = new MarkupManager();
}

interface Widget extends GbxCustomElement {
  SetDataModel(model: NativeCardModel): void;
  DataModel: NativeCardModel;
  UpdateDamageType(): void;
}

/** Whether the game's own scripts fill these parts of the card. */
export const hasWidgets = (): boolean =>
  ["rarity-pips", "elemental-damagetype", "firmware-segments", "widget-item-card"].every((name) =>
    customElements.get(name),
  );

let lastTimer = 0;

/** The two elements of the card before still take turns, and might do it on this one. */
function endTurns(): void {
  const newest = window.setTimeout(() => {});
  while (lastTimer < newest) clearTimeout(++lastTimer);
}

export function startWidgets(host: Element, model: NativeCardModel): void {
  endTurns();
  const widgets = (names: string) => host.querySelectorAll<Widget>(names);
  for (const icon of widgets("rarity-pips, elemental-damagetype")) icon.Init();
  for (const segments of widgets("firmware-segments")) {
    segments.Init();
    segments.Activate();
    segments.SetDataModel(model);
  }
  for (const card of widgets("widget-item-card")) {
    card.Init();
    // It makes HTML of these two.
    const { elementtext, secondelementtext } = model;
    card.DataModel = {
      ...model,
      elementtext: asText(elementtext),
      secondelementtext: asText(secondelementtext),
    };
    card.UpdateDamageType();
  }
}
