import { html, type TemplateResult } from "lit-html";

interface LevelField {
  label: string;
  /** Undefined where several things have different ones. */
  level: number | undefined;
  highest: number;
  /** Comes to false when it can't have this level: then the field shows the old one again. */
  change(level: number): unknown;
}

export const HIGHEST_ITEM_LEVEL = 70;

/** Takes whole levels alone, and brings all others to the nearest one. */
export function levelField({ label, level, highest, change }: LevelField): TemplateResult {
  const shown = String(level ?? "");
  const read = async ({ target }: Event) => {
    const field = target as HTMLInputElement;
    const chosen = Math.min(Math.max(Math.round(field.valueAsNumber), 1), highest);
    field.value = String(chosen || shown);
    if (chosen && chosen !== level && (await change(chosen)) === false) field.value = shown;
  };
  return html`<label class="field level">${label}
    <input type="number" min="1" max=${highest} step="1" .value=${shown} @change=${read}>
  </label>`;
}
