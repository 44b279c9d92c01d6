/** An item's whole card, drawn by the page itself. */

import { grouped } from "../../../page/controls/lines.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { withAssetAddresses } from "../shared/card_assets.ts";
import { ART, typePicture } from "../shared/native_card_model.ts";
import {
  headlinesOf,
  type Item,
  invDisplayName,
  kindOf,
  missingStatsOf,
  perkLinesOf,
  primaryStatsOf,
  rarityOf,
  redLinesOf,
  type Stat,
  secondaryStatsOf,
} from "./card_facts.ts";

const PARTIAL_NAME =
  "The base name is resolved from game data. Stat prefixes and conflicting licensed-part prefixes are not fully resolved yet.";
const ESTIMATED =
  "Offline formulas do not yet reproduce all stacked-part modifiers and in-game stat selection.";

/** Cards come by the dozen and never change, so they are plain elements. What would hold nothing is left out. */
function part(classes: string, contents: readonly (Node | string | false)[], title = ""): HTMLElement | "" {
  const shown = contents.flatMap((content) => content || []);
  if (shown.length === 0) return "";
  const element = document.createElement("div");
  element.className = classes;
  if (title) element.title = title;
  element.append(...shown);
  return element;
}

/** One of the game's pictures. Where it is missing, the words do without. */
function icon(address: string): HTMLImageElement {
  const picture = new Image();
  picture.alt = "";
  picture.decoding = "async";
  picture.onerror = () => picture.remove();
  picture.src = withAssetAddresses(address);
  return picture;
}

function headOf(item: Item) {
  const { native_equipment, name_status } = item;
  const level = numberOf(item.level) ?? -1;
  const type = textOf(recordOf(native_equipment).type_label, kindOf(item));
  const picture = typePicture(textOf(item.item_type, item.type));
  return part("bl4-card-head", [
    part("bl4-card-head-main", [
      part("bl4-card-name", [invDisplayName(item)]),
      part("bl4-card-type bl4-card-name-status", [name_status === "partial" && "Partial name"], PARTIAL_NAME),
      part("bl4-card-type", [type || "Item"]),
    ]),
    part("bl4-card-head-side", [
      part("bl4-card-level", [level >= 0 && `Lvl ${level}`]),
      picture && icon(picture),
    ]),
  ]);
}

const FIRE_RATE = `${ART}ico_ui_art_item_stats/ico_ui_art_wpn_prmry_fire_rate.png`;

const statOf = (classes: string, { value, label }: Stat) =>
  part(classes, [
    part(`${classes}-value`, [label === "Fire Rate" && icon(FIRE_RATE), value]),
    part(`${classes}-label`, [label]),
  ]);

const statRow = (classes: string, stats: readonly Stat[]) =>
  part(
    classes,
    stats.map((stat) => statOf("bl4-card-stat", stat)),
  );

const combatOf = (item: Item) =>
  part("bl4-card-combat", [
    part(
      "bl4-card-type bl4-card-stats-status",
      [textOf(item.stats_source).includes("nexus") && "Estimated stats"],
      ESTIMATED,
    ),
    ...headlinesOf(item).map((stat) => statOf("bl4-card-dps", stat)),
    statRow("bl4-card-stat-row", primaryStatsOf(item)),
    statRow("bl4-card-stat-row is-secondary", secondaryStatsOf(item)),
    part("bl4-card-missing", [missingStatsOf(item)]),
  ]);

function elementOf(item: Item) {
  const element = textOf(item.damage_type, item.element);
  if (!element) return "";
  const name = element.toLowerCase();
  const picture = icon(`${ART}ico_ui_art_elemental_damage/ico_ui_art_elemental_${name}.png`);
  const row = part("bl4-card-element", [picture, element, " ", textOf(item.element_text)]);
  if (row) row.dataset.element = name;
  return row;
}

export function fillLegacyBl4ItemCard<Host extends HTMLElement>(host: Host, entry: unknown): Host {
  const item = recordOf(entry);
  const price = numberOf(item.value);
  host.classList.remove("native-game-card");
  host.classList.add("bl4-item-card");
  host.dataset.i18nSkip = "";
  host.dataset.rarity = rarityOf(entry);
  host.replaceChildren(
    headOf(item),
    combatOf(item),
    elementOf(item),
    part("bl4-card-perks", [
      ...perkLinesOf(item).map((line) => part("bl4-card-perk", [line])),
      ...redLinesOf(item).map((line) => part("bl4-card-perk is-red", [line])),
    ]),
    part("bl4-card-footer", [
      part("bl4-card-brand", [textOf(item.manufacturer)]),
      part("bl4-card-value", [price !== undefined && `$ ${grouped(price)}`]),
    ]),
  );
  return host;
}
