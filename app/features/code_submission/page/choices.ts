/** The lists of the form, in the code site's own words. */

import { getValue } from "../../../page/controls/fields.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import {
  manufacturerKeys,
  QEB_DLC_OPTIONS,
  QEB_SUBMIT_RARITIES,
  typesForManufacturer,
} from "../../item_catalog/shared/index.ts";
import { formEls } from "./form.ts";

const { qebSubmitCategory, qebSubmitType, qebSubmitRarity, qebSubmitDlc } = formEls;

const rowsOf = (names: readonly string[], none?: string) => [
  ...(none ? [{ value: "", text: none }] : []),
  ...names.map((name) => ({ value: name, text: name })),
];

export function fillChoices(): void {
  setRows(qebSubmitCategory, rowsOf(manufacturerKeys, "- Select -"));
  setRows(qebSubmitRarity, rowsOf(QEB_SUBMIT_RARITIES, "-"));
  setRows(qebSubmitDlc, rowsOf(QEB_DLC_OPTIONS));
}

/** Items may have what the site doesn't list. */
function choose(list: HTMLSelectElement, value: string): void {
  if (!Array.from(list.options).some((option) => option.value === value)) {
    list.add(new Option(`${value} (custom)`, value));
  }
  list.value = value;
}

/** Each maker has types of his own. */
export function showTypes(chosen = ""): void {
  const maker = getValue(qebSubmitCategory);
  const none = maker ? "- Pick item type -" : "- Select manufacturer first -";
  setRows(qebSubmitType, rowsOf(typesForManufacturer(maker), none));
  qebSubmitType.disabled = !maker;
  qebSubmitType.required = maker !== "";
  choose(qebSubmitType, maker && chosen);
}

export function chooseAll({
  category,
  type,
  rarity,
  dlc,
}: Record<"category" | "type" | "rarity" | "dlc", string>) {
  choose(qebSubmitCategory, category);
  showTypes(type);
  choose(qebSubmitRarity, rarity);
  choose(qebSubmitDlc, dlc);
}
