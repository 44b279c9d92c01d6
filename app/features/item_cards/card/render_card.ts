import type { CardLayout, CardRenderResult } from "../shared/card_document.ts";
import type { NativeCardModel } from "../shared/card_model.ts";
import { drawTemplate } from "./draw_template.ts";
import { expandOverflowingSections } from "./expand_sections.ts";
import { missingFonts, missingPictures, settled } from "./finished.ts";
import { hasWidgets, startWidgets } from "./game_scripts.ts";
import { showElements, showFirmware, showRarity } from "./widgets.ts";

/** The texts of the card's template and of its parts, by name. */
export type CardTemplates = Readonly<Record<string, string>>;

/** Draws one card; it is done when its fonts and pictures are there. The next call waits until then. */
export async function renderNativeCard(
  model: NativeCardModel,
  templates: CardTemplates,
  { layout = "auto" }: { layout?: CardLayout } = {},
): Promise<CardRenderResult> {
  const errors: string[] = [];
  const report = (problem: string) => void errors.push(problem);

  const drawn = drawTemplate(templates.item_card ?? "", { $data: model }, report);
  for (const component of drawn.querySelectorAll("gbx-component")) {
    const id = component.getAttribute("gbx-component-id") ?? "";
    const template = templates[id];
    if (template === undefined) report(`Unsupported visible component: ${id}`);
    else component.replaceChildren(drawTemplate(template, { $data: model, data_entry: model }, report));
  }
  const card = drawn.querySelector(".item_card");
  if (!card) throw new Error("The card's template has no .item_card");

  const host = document.getElementById("card-host") as HTMLElement;
  host.classList.toggle("extended-passives", model.extendedpassives === true);
  host.replaceChildren(drawn);
  if (hasWidgets()) {
    startWidgets(host, model);
  } else {
    for (const pips of host.querySelectorAll("rarity-pips")) showRarity(pips);
    for (const segments of host.querySelectorAll("firmware-segments")) showFirmware(segments, model);
    showElements(card, model);
  }

  errors.push(...(await missingFonts()));
  const expandedSections = layout === "compact" ? [] : expandOverflowingSections(card, model);
  const prompts = [...host.querySelectorAll("gbx-glyph")].map(
    (prompt) =>
      `Input glyph unavailable: ${prompt.getAttribute("action") || prompt.getAttribute("key") || "unknown"}`,
  );
  const warnings = [...(model.artworkwarnings ?? []), ...prompts, ...(await missingPictures(host))];
  await settled();

  const { width, height } = card.getBoundingClientRect();
  return {
    errors,
    warnings,
    layout: expandedSections.length ? "expanded" : "compact",
    expandedSections,
    name: card.querySelector(".item_card_name")?.textContent?.trim() || model.name,
    width,
    height,
  };
}
