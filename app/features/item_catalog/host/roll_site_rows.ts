/** What the roll site publishes: items, each with the codes of its variants. It is taken whole or not at all. */

import { createHash } from "node:crypto";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

/** A row as the other lists have them. */
interface VazaridedRow {
  id: string;
  name: string;
  serial: string;
  source: string;
  listing: string;
  url: string;
  image_url: string;
  category: string;
  type: string;
  character_class: string;
  manufacturer: string;
  notes: string;
  tags: string[];
  catalog_parameters: Record<string, unknown>;
}

export interface VazaridedRows {
  entries: VazaridedRow[];
  /** Under which the site knows what we have; empty when it has named none. */
  etag: string;
  revision: string;
  counts: unknown;
}

interface Variant extends Record<string, unknown> {
  id: string;
  serial: string;
}

interface Item extends Record<string, unknown> {
  id: string;
  key: string;
  name: string;
  variants: unknown[];
}

const isFilled = (value: unknown): value is string => typeof value === "string" && value !== "";

function isItem(value: unknown): value is Item {
  const { id, key, name, variants } = recordOf(value);
  return isFilled(id) && isFilled(key) && typeof name === "string" && Array.isArray(variants);
}

function isVariant(value: unknown): value is Variant {
  const { id, serial } = recordOf(value);
  return (
    typeof serial === "string" &&
    /^@U[!-~]+$/.test(serial) &&
    id === createHash("sha256").update(serial).digest("hex")
  );
}

const SECTION_TYPES: readonly [section: RegExp, type: string][] = [
  [/^assault rifles?$/i, "Assault Rifle"],
  [/^snipers?$/i, "Sniper"],
  [/^pistols?$/i, "Pistol"],
  [/^smgs?$/i, "SMG"],
  [/^shotguns?$/i, "Shotgun"],
  [/^(energy|armor) shields?$/i, "Shield"],
  [/^repkits?$/i, "Repkit"],
  [/^grenades?$/i, "Grenade"],
  [/^heavy weapons?$/i, "Heavy Weapon"],
  [/^vindictive\s+enhancements?\b/i, "Enhancement"],
  [/^pearl weapons?$/i, "Weapon"],
];

/** The sections of class mods begin with who wears them. */
const CHARACTER = /^(Amon|C4\$H|Harlowe|Loveless|Rafa|Vex)\b/i;

/** Empty for one that anybody on the way could replace. */
function cardUrl(address: unknown, site: string): string {
  const { protocol, origin, username, password, href } = new URL(String(address));
  const isSafe = protocol === "https:" || origin === new URL(site).origin;
  return isSafe && !username && !password ? href : "";
}

/** `site` is its address. */
export function catalogRows(snapshot: unknown, etag: string, site: string): VazaridedRows {
  const { apiVersion, revision, items, counts } = recordOf(snapshot);
  const expected = recordOf(counts);
  const isKnownVersion = apiVersion === "1" || apiVersion === 1;
  if (!isKnownVersion || !isFilled(revision) || !Array.isArray(items) || items.length !== expected.items) {
    throw new Error("Invalid Vazarided catalog snapshot.");
  }
  if (!items.every(isItem) || new Set(items.map(({ key }) => key)).size !== items.length) {
    throw new Error("Invalid Vazarided item in snapshot.");
  }
  const variants = items.flatMap((item) => item.variants.map((variant) => ({ item, variant })));
  const cards = variants.filter(({ variant }) => recordOf(variant).card);
  const entries = variants.map(({ item, variant }) => {
    if (isVariant(variant)) return rowOf(item, variant, site);
    throw new Error("Vazarided variant has an invalid serial or mismatched variant ID.");
  });
  if (entries.length !== expected.variants || cards.length !== expected.cards) {
    throw new Error("Incomplete Vazarided catalog snapshot.");
  }
  return { entries, etag, revision, counts };
}

function rowOf(item: Item, variant: Variant, site: string): VazaridedRow {
  // Signs that only decorate the section's name.
  const section = textOf(item.category).replace(/^[┃・\s]+/, "");
  const [character = ""] = CHARACTER.exec(section) ?? [];
  const type = SECTION_TYPES.find(([name]) => name.test(section))?.[1] ?? "";
  const manufacturer = textOf(item.manufacturer);
  const label = textOf(variant.label);
  const { elements, switchableElements, overrideElement, elementStatus, needsReview } = variant;
  const card = recordOf(variant.card);
  return {
    id: `vazarided:${item.key}:${variant.id}`,
    name: label && label !== item.name ? `${item.name} — ${label}` : item.name,
    serial: variant.serial,
    source: "Vazarided",
    listing: "Vazarided",
    url: new URL(site).href,
    image_url: variant.card ? cardUrl(card.url, site) : "",
    category: manufacturer,
    type: character ? "Classmod" : type,
    character_class: character,
    manufacturer,
    notes: textOf(item.notes),
    tags: [section, label, elements, switchableElements, overrideElement]
      .flat()
      .map((tag) => textOf(tag))
      .filter(Boolean),
    catalog_parameters: {
      itemKey: item.key,
      itemId: item.id,
      itemName: item.name,
      category: item.category,
      variantId: variant.id,
      variantLabel: variant.label,
      elements,
      switchableElements,
      overrideElement,
      elementStatus,
      needsReview,
      cardSource: card.source,
      cardSha256: card.sha256,
    },
  };
}
