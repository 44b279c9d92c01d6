import { html, type TemplateResult } from "lit-html";

interface LevelField {
  label: string;
  /** Undefined where several things have different ones. */
  level: number | undefined;
  highest: number;
  change(level: number): void;
}

export const HIGHEST_ITEM_LEVEL = 70;

/** Takes whole levels alone, and brings all others to the nearest one. */
export function levelField({ label, level, highest, change }: LevelField): TemplateResult {
  const shown = String(level ?? "");
  const read = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    const chosen = Math.min(Math.max(Math.round(field.valueAsNumber), 1), highest);
    field.value = String(chosen || shown);
    if (chosen && chosen !== level) change(chosen);
  };
  return html`<label class="field level">${label}
    <input type="number" min="1" max=${highest} step="1" .value=${shown} @change=${read}>
  </label>`;
}
