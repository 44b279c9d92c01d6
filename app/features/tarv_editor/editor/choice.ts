import { html, type TemplateResult } from "lit-html";

interface Option<Value extends string | number> {
  value: Value;
  text: string;
  /** Options of one group stand together. */
  group?: string;
}

interface Choice<Value extends string | number> {
  options: readonly Option<Value>[];
  chosen: Value | undefined;
  /** What it says while nothing is. */
  idle?: string;
  /** Its options are words of the page, and no data. */
  isUi?: boolean;
  /** Comes to false when it can't be: then the old choice stands there again. */
  choose(value: Value): unknown;
  /** Where more follows from a choice than that it stands there. */
  takeBack?(): unknown;
}

/** Folded, the list would choose with each of these keys. Enter and the space bar unfold it. */
function passOver(event: KeyboardEvent): void {
  if (/^(Arrow|Page|Home$|End$|[^ ]$)/.test(event.key) && !event.altKey) event.preventDefault();
}

/** What came of the last choice: one that could not be has nothing to take back. */
let outcome: unknown;

export function choice<Value extends string | number>({
  options,
  chosen,
  idle,
  isUi = false,
  choose,
  takeBack,
}: Choice<Value>): TemplateResult {
  const isKnown = options.some(({ value }) => value === chosen);
  const groups = new Set(options.map(({ group }) => group));
  const drawOption = ({ value, text }: Option<Value>) =>
    html`<option value=${value} ?data-i18n-ui=${isUi} .selected=${value === chosen}>${text}</option>`;
  const change = async ({ target }: Event) => {
    const select = target as HTMLSelectElement;
    const picked = options.find(({ value }) => String(value) === select.value);
    // Where nothing stays chosen, the same can be picked again.
    if (!isKnown) select.selectedIndex = 0;
    if (!picked) return;
    outcome = choose(picked.value);
    if ((await outcome) === false && isKnown) select.value = String(chosen);
  };
  const cancel = async (event: Event) => {
    event.preventDefault();
    if ((await outcome) !== false) takeBack?.();
  };
  return html`<select @change=${change} @keydown=${takeBack && passOver} @cancel=${takeBack && cancel}>
    ${isKnown ? "" : html`<option value="" disabled data-i18n-ui .selected=${true}>${idle ?? ""}</option>`}
    ${[...groups].map((group) => {
      const own = options.filter((option) => option.group === group).map(drawOption);
      return group ? html`<optgroup label=${group}>${own}</optgroup>` : own;
    })}
  </select>`;
}
