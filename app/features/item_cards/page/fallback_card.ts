/** An item's whole card, drawn by the page itself. */

import { html, nothing, render } from "lit-html";
import { grouped } from "../../../page/lines.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import {
  headlinesOf,
  missingStatsOf,
  perkLinesOf,
  primaryStatsOf,
  redLinesOf,
  type Stat,
  secondaryStatsOf,
} from "./card_facts.ts";
import { invDisplayName } from "./item_card.ts";

const PARTIAL_NAME =
  "The base name is resolved from game data. Stat prefixes and conflicting licensed-part prefixes are not fully resolved yet.";
const ESTIMATED =
  "Offline formulas do not yet reproduce all stacked-part modifiers and in-game stat selection.";

const isDrawn = (content: unknown): boolean =>
  Array.isArray(content) ? content.some(isDrawn) : Boolean(content) && content !== nothing;

/** What would hold nothing is left out. */
const part = (classes: string, content: unknown, title?: string) =>
  isDrawn(content) ? html`<div class=${classes} title=${title ?? nothing}>${content}</div>` : nothing;

const statRow = (classes: string, stats: readonly Stat[]) =>
  part(
    classes,
    stats.map(({ value, label }) =>
      part("bl4-card-stat", [part("bl4-card-stat-value", value), part("bl4-card-stat-label", label)]),
    ),
  );

function headOf(item: Record<string, unknown>) {
  const { native_equipment, item_type, character_class, category, name_status } = item;
  const level = numberOf(item.level) ?? -1;
  const type = textOf(recordOf(native_equipment).type_label, item_type, character_class, category);
  return part("bl4-card-head", [
    part("bl4-card-head-main", [
      part("bl4-card-name", invDisplayName(item)),
      part("bl4-card-type bl4-card-name-status", name_status === "partial" && "Partial name", PARTIAL_NAME),
      part("bl4-card-type", type || "Item"),
    ]),
    part("bl4-card-head-side", part("bl4-card-level", level >= 0 && `Lvl ${level}`)),
  ]);
}

function combatOf(item: Record<string, unknown>) {
  const isEstimated = textOf(item.stats_source).includes("nexus");
  return part("bl4-card-combat", [
    part("bl4-card-type bl4-card-stats-status", isEstimated && "Estimated stats", ESTIMATED),
    headlinesOf(item).map(({ value, label }) => part("bl4-card-dps", html`<b>${value}</b> ${label}`)),
    statRow("bl4-card-stat-row", primaryStatsOf(item)),
    statRow("bl4-card-stat-row is-secondary", secondaryStatsOf(item)),
    part("bl4-card-missing", missingStatsOf(item)),
  ]);
}

export function fillLegacyBl4ItemCard(host: HTMLElement, entry: unknown): HTMLElement {
  const item = recordOf(entry);
  const element = textOf(item.damage_type, item.element);
  const price = numberOf(item.value);
  host.classList.add("bl4-item-card");
  host.dataset.rarity = textOf(item.rarity).toLowerCase() || "unknown";
  const parts = [
    headOf(item),
    combatOf(item),
    element &&
      html`<div class="bl4-card-element" data-element=${element.toLowerCase()}>
        ${element} <span>${textOf(item.element_text)}</span>
      </div>`,
    part("bl4-card-perks", [
      perkLinesOf(item).map((line) => part("bl4-card-perk", line)),
      redLinesOf(item).map((line) => part("bl4-card-perk is-red", line)),
    ]),
    part("bl4-card-footer", [
      part("bl4-card-brand", textOf(item.manufacturer)),
      part("bl4-card-value", price !== undefined && `$ ${grouped(price)}`),
    ]),
  ];
  render(parts, host);
  return host;
}
