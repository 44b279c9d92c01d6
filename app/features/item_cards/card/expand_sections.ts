import type { CardStatEntry, NativeCardModel } from "../shared/card_model.ts";
import { FILLED, showPicture } from "./draw_template.ts";
import { gameMarkup } from "./game_markup.ts";

interface Section {
  selector: string;
  entries: "primary_stat_entries" | "secondary_stat_entries";
  title: string;
  label: "loc_text" | "ident";
  /** The selector finds its single entries, not the section. */
  isParent?: true;
}

const SECTIONS: readonly Section[] = [
  {
    selector: ".item_card_primary_stats",
    entries: "primary_stat_entries",
    title: "Primary stats",
    label: "loc_text",
  },
  {
    selector: ".item_card_class_mod_passive_bkg",
    entries: "primary_stat_entries",
    title: "Skills",
    label: "ident",
  },
  {
    selector: ".item_card_secondary_stats_augments",
    entries: "secondary_stat_entries",
    title: "Item effects",
    label: "loc_text",
  },
  {
    selector: ".item_card_enhancement .item_card_secondary_stats_enhance",
    entries: "secondary_stat_entries",
    title: "Item effects",
    label: "loc_text",
    isParent: true,
  },
];

/** Rounding alone may take this much, in CSS pixels. */
const SIDE_SLACK = 1;
const HEIGHT_SLACK = 2;

function block(className: string, ...content: (Node | string)[]): HTMLElement {
  const element = document.createElement("div");
  element.className = className;
  element.append(...content);
  return element;
}

function overflows(candidate: Element, card: DOMRect): boolean {
  return [candidate, ...candidate.querySelectorAll(FILLED)].some((element) => {
    const { width, height, left, right } = element.getBoundingClientRect();
    return (
      width > 0 &&
      height > 0 &&
      (left < card.left - SIDE_SLACK ||
        right > card.right + SIDE_SLACK ||
        element.scrollHeight > element.clientHeight + HEIGHT_SLACK)
    );
  });
}

function statRow(entry: CardStatEntry, label: string | undefined): HTMLElement {
  const icon = block("zorv-expanded-icon");
  showPicture(icon, entry.image);
  const value = block("zorv-expanded-value");
  value.innerHTML = gameMarkup(entry.value);
  const texts = label ? [block("zorv-expanded-label", label), value] : [value];
  return block("zorv-expanded-stat", icon, block("zorv-expanded-stat-text", ...texts));
}

/** What does not fit its place on the card becomes a plain list there. Gives the titles of these lists. */
export function expandOverflowingSections(card: Element, model: NativeCardModel): string[] {
  const box = card.getBoundingClientRect();
  const titles: string[] = [];
  for (const { selector, entries, title, label, isParent } of SECTIONS) {
    const found = [...card.querySelectorAll(selector)];
    const section = isParent ? found[0]?.parentElement : found[0];
    if (!section || !found.some((candidate) => overflows(candidate, box))) continue;
    const rows = model[entries].map((entry) => statRow(entry, entry[label]));
    const list = block("zorv-expanded-stats", block("zorv-expanded-heading", title), ...rows);
    list.dataset.statGroup = entries;
    section.replaceChildren(list);
    section.classList.add("zorv-expanded-section");
    titles.push(title);
  }
  if (titles.length) card.prepend(block("zorv-expanded-notice", "Expanded layout · game data"));
  return titles;
}
