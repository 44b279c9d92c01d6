/** What an item is, in plain lines: they are there at once, and stay when there is no picture of its card. */

import { html } from "lit-html";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import {
  headlinesOf,
  invDisplayName,
  kindOf,
  missingStatsOf,
  perkLinesOf,
  primaryStatsOf,
  redLinesOf,
  secondaryStatsOf,
} from "./card_facts.ts";

const joined = (parts: readonly string[], by: string): string => parts.filter(Boolean).join(by);

/** To tell it from others: name, kind and level. */
function itemWords(entry: unknown, ...more: readonly string[]) {
  const item = recordOf(entry);
  const level = numberOf(item.level);
  const lines = [
    joined([textOf(item.manufacturer), kindOf(item)], " "),
    joined([level === undefined ? "" : `Lvl ${level}`, textOf(item.damage_type, item.element)], " · "),
    ...more,
  ];
  return html`<strong>${invDisplayName(entry)}</strong>${lines.map((line) => html`<span>${line}</span>`)}`;
}

/** All that is known of it. */
export function allItemWords(entry: unknown) {
  const item = recordOf(entry);
  const stats = [...headlinesOf(item), ...primaryStatsOf(item), ...secondaryStatsOf(item)];
  return itemWords(
    item,
    joined([textOf(item.rarity), ...stats.map(({ value, label }) => joined([value, label], " "))], " · "),
    missingStatsOf(item),
    ...perkLinesOf(item),
    ...redLinesOf(item),
  );
}
