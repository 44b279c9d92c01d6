import { originalText } from "../language/page_translator.ts";

export interface ListRow {
  value: string;
  text: string;
  /** Not data, in a list of data: it is translated. */
  isOurs?: boolean;
  /** It is there to be read, not to be chosen. */
  isDisabled?: boolean;
  /** For whoever rests on it. */
  hint?: string;
  /** Quietly, at its end. */
  note?: string;
}

/**
 * Fills a list with what the game has. A row that stays keeps its element, and so the user, who may be in the
 * middle of the list, keeps the selection and the place.
 */
export function setRows(list: HTMLSelectElement, rows: readonly ListRow[]): void {
  // Of several with one value, the chosen one stays.
  const options = [...list.options, ...list.selectedOptions];
  const shown = new Map(options.map((option) => [option.value, option]));
  const staying = new Set(rows.map(({ value }) => value));
  for (const option of [...list.options]) if (!staying.has(option.value)) option.remove();

  let next = list.firstElementChild;
  for (const { value, text, isOurs, isDisabled = false, hint = "", note } of rows) {
    const option = shown.get(value) ?? new Option("", value);
    shown.delete(value);
    if (isOurs !== undefined) option.toggleAttribute("data-i18n-ui", isOurs);
    option.disabled = isDisabled;
    option.title = hint;
    if (note !== undefined) option.dataset.note = note;
    if (originalText(option) !== text) option.textContent = text;
    if (option === next) next = next.nextElementSibling;
    else list.insertBefore(option, next);
  }
  // Left are doubles of values that the list had more than once.
  list.length = rows.length;
}
