/*
 * Builds a card from its model and templates, puts it into the document's lasting `card-host`
 * element and gathers what the capture has to know of it. Template problems and failed fonts go
 * into `errors`, while missing pictures and input prompts are `warnings`; a template without
 * .item_card throws instead. The steps depend on their order: the card must be in the document
 * before its parts are filled, its fonts must be there before it is measured, and it is measured
 * before an item that stands alone is moved.
 */
import { type CardLayout, type CardRenderResult, ITEM_PLACE } from "../shared/card_document.ts";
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
  { layout = "auto", isItemAlone = false }: { layout?: CardLayout; isItemAlone?: boolean } = {},
): Promise<CardRenderResult> {
  const errors: string[] = [];
  const report = (problem: string) => void errors.push(problem);

  const drawn = drawTemplate(templates.item_card ?? "", { $data: model }, report);
  // The list is fixed before the first part is filled, so a component inside another component's
  // template is not filled in turn. One without a template is reported and stays as it was, and
  // the drawing goes on, so that `errors` names all of them at once.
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
  // The host outlives its cards. A shift or scale left from the last one would falsify all that is
  // measured below.
  host.style.transform = "";
  host.replaceChildren(drawn);
  if (hasWidgets()) {
    startWidgets(host, model);
  } else {
    for (const pips of host.querySelectorAll("rarity-pips")) showRarity(pips);
    for (const segments of host.querySelectorAll("firmware-segments")) showFirmware(segments, model);
    showElements(card, model);
  }

  // Text changes its size when its font arrives, so overflow and the card's height are looked at
  // only after this.
  errors.push(...(await missingFonts()));
  const expandedSections = layout === "compact" ? [] : expandOverflowingSections(card, model);
  const prompts = [...host.querySelectorAll("gbx-glyph")].map(
    (prompt) =>
      `Input glyph unavailable: ${prompt.getAttribute("action") || prompt.getAttribute("key") || "unknown"}`,
  );
  const warnings = [...(model.artworkwarnings ?? []), ...prompts, ...(await missingPictures(host))];
  // Taken before `bringItem`, whose scale would shrink or enlarge this rectangle as well.
  const { width, height } = card.getBoundingClientRect();
  if (isItemAlone) bringItem(host, card);
  await settled();

  // "auto" is no outcome: it comes back as "expanded" if a section was expanded, else as
  // "compact".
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

/** In our template, its place and that of the item differ by less, in CSS pixels. */
const NEAR = 10;

const middleOf = ({ x, y, width, height }: typeof ITEM_PLACE) => ({ x: x + width / 2, y: y + height / 2 });

/** The game's own templates may have the item elsewhere on the card than lists look for it. */
function bringItem(host: HTMLElement, card: Element): void {
  const item = card.querySelector<HTMLElement>(".item_card_thumbnail");
  // An item that takes up no room has no middle to go by, and its zero size would make the scale
  // infinite.
  if (!item?.offsetWidth || !item.offsetHeight) return;
  const [from, to] = [middleOf(item.getBoundingClientRect()), middleOf(ITEM_PLACE)];
  if (Math.abs(from.x - to.x) < NEAR && Math.abs(from.y - to.y) < NEAR) return;
  // The smaller ratio keeps the whole item inside: 400 by 200 in a place of 200 by 200 gives 0.5,
  // not 1.
  const scale = Math.min(ITEM_PLACE.width / item.offsetWidth, ITEM_PLACE.height / item.offsetHeight);
  host.style.transformOrigin = "0 0";
  // Read from right to left: the item's middle goes to the corner, is scaled there, and then goes
  // to its place. With a middle at (300, 200), a target of (100, 100) and a scale of 0.5, it
  // passes through (0, 0) and ends at (100, 100). This counts on a host that starts at the
  // window's corner.
  host.style.transform = `translate(${to.x}px, ${to.y}px) scale(${scale}) translate(${-from.x}px, ${-from.y}px)`;
}
