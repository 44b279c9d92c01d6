/** What is known of the code that is open, and where one can read more of it. */

import { html, render } from "lit-html";
import { answerTo } from "../../../page/actions/answers.ts";
import { setLine, setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { openLink } from "../../../page/header/links.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";
import { type CatalogItem, itemOf, verdictOf } from "./known_items.ts";

interface Fact {
  label: string;
  value: string;
  /** The label itself is none of the page's words. */
  isData?: boolean;
  /** The value is one of them. */
  isText?: boolean;
}

const joined = (parts: readonly string[] = []): string => parts.filter(Boolean).join(", ");
const lines = (parts: readonly string[] = []): string => parts.join(" | ");

const VERDICT = "Brevane Result";

/** Each is named, also where the catalog doesn't know it. */
const FACTS: Readonly<Record<string, (item: CatalogItem) => string>> = {
  Source: ({ source }) => source,
  Listing: ({ listing }) => listing,
  Classification: ({ classification }) => classification,
  [VERDICT]: (item) => verdictOf(item).label,
  Type: ({ type }) => type,
  Manufacturer: ({ manufacturer }) => manufacturer,
  Rarity: ({ rarity }) => rarity,
  Creator: ({ creator }) => creator,
  "Item Level": ({ item_level }) => textOf(item_level) || "Unknown",
  Sources: ({ sources }) => joined(sources),
  Tags: ({ tags }) => joined(tags),
};

const asText = (value: unknown): string => (typeof value === "string" ? value.trim() : JSON.stringify(value));

function factsOf(item: CatalogItem): Fact[] {
  const { source_urls, image_url, notes, catalog_parameters, decoded_identity } = item;
  const identity = Object.entries(decoded_identity);
  const parameters = Object.keys(catalog_parameters).length ? JSON.stringify(catalog_parameters) : "";
  return [
    ...Object.entries(FACTS).map(([label, read]) => ({
      label,
      value: read(item),
      isText: label === VERDICT,
    })),
    ...[
      { label: "Class", value: item.character_class },
      { label: "Element", value: textOf(item.element, item.damage_type) },
      { label: "Red text", value: lines(item.red_text) },
      { label: "Perks", value: lines(item.perk_lines) },
      ...Object.entries(source_urls).map(([source, value]) => ({ label: `${source} URL`, value })),
      { label: "Image URL", value: image_url },
      { label: "Notes", value: notes },
      { label: "Catalog parameters", value: parameters },
    ].filter(({ value }) => value),
    { label: "Decoded identity", value: identity.length ? "" : "Not available in catalog.", isText: true },
    ...identity.map(([label, value]) => ({ label, value: asText(value), isData: true })),
  ];
}

const { bl4DetailTitle, bl4Detail, bl4Serial } = elementGroup({
  bl4DetailTitle: "span",
  bl4Detail: "div",
  bl4Serial: "textarea",
});

export function drawDetail(): void {
  const entry = activeBl4Entry();
  const item = entry && itemOf(entry);
  bl4DetailTitle.toggleAttribute("data-i18n-skip", Boolean(item));
  setLine(bl4DetailTitle, item ? item.name || "Unnamed Code" : "Selected code");
  for (const part of document.querySelectorAll<HTMLElement>(".catalog-open")) part.hidden = !item;
  render(item ? html`<dl>${factsOf(item).map(row)}</dl>` : html`<p>${whyNone()}</p>`, bl4Detail);
  const serial = item?.serial ?? "";
  if (bl4Serial.value !== serial) setTextValue(bl4Serial, serial);
}

const row = ({ label, value, isData, isText }: Fact) =>
  html`<div><dt ?data-i18n-skip=${isData}>${label}</dt><dd ?data-i18n-skip=${!isText}>${value}</dd></div>`;

function whyNone(): string {
  const { bl4Entries, bl4FilteredEntries, bl4ActiveId } = catalogState;
  if (!bl4Entries.length) return "No BL4 catalog is loaded.";
  if (!bl4FilteredEntries.length) return "No BL4 code is visible with the current filters.";
  return bl4ActiveId ? "The active code is hidden by the current filters." : "Select a BL4 code.";
}

export async function openBl4CatalogSource(button: HTMLElement): Promise<void> {
  const entry = activeBl4Entry();
  const link = entry && sourceLink(entry, catalogState.bl4Wanted.choices.source);
  if (link) return openLink(link);
  answerTo(button).tell({ text: "This code has no public source link.", kind: "warning" });
}

/** Where the code was published: on the site that the player has chosen, if it is there. Catalogs may name anything. */
export function sourceLink(
  { source_urls, url }: Pick<CodeCatalogEntry, "source_urls" | "url">,
  source = "",
): string | undefined {
  const link = URL.parse(source_urls[source] || url);
  const isPublic = link && /^https?:$/.test(link.protocol) && !link.username && !link.password;
  return isPublic ? link.href : undefined;
}
