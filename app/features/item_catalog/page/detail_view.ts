/** Draws what is known of the code that is open. */

import { html, render } from "lit-html";
import { setLine, setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { type Fact, factsOf } from "./catalog_facts.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";
import { itemOf } from "./known_items.ts";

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

const row = ({ label, value, isData }: Fact) =>
  html`<div><dt ?data-i18n-skip=${isData}>${label}</dt><dd data-i18n-skip>${value}</dd></div>`;

function whyNone(): string {
  const { bl4Entries, bl4FilteredEntries, bl4ActiveId } = catalogState;
  if (!bl4Entries.length) return "No BL4 catalog is loaded.";
  if (!bl4FilteredEntries.length) return "No BL4 code is visible with the current filters.";
  return bl4ActiveId ? "The active code is hidden by the current filters." : "Select a BL4 code.";
}
