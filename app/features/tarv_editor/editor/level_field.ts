import { html, type TemplateResult } from "lit-html";
import { ref } from "lit-html/directives/ref.js";

interface LevelField {
  label: string;
  /** Undefined where several things have different ones. */
  level: number | undefined;
  highest: number;
  /** Comes to false when it can't have this level: then the field shows the old one again. */
  change(level: number): unknown;
}

export const HIGHEST_ITEM_LEVEL = 70;

/** The field with something in it that the player has typed and not entered yet. */
let typedIn: EventTarget | null = null;
const noteTyping = ({ target }: Event) => {
  typedIn = target;
};
const forgetTyping = () => {
  typedIn = null;
};

/** Takes whole levels alone, and brings all others to the nearest one. */
export function levelField({ label, level, highest, change }: LevelField): TemplateResult {
  const shown = String(level ?? "");
  const read = async ({ target }: Event) => {
    forgetTyping();
    const field = target as HTMLInputElement;
    const chosen = Math.min(Math.max(Math.round(field.valueAsNumber), 1), highest);
    field.value = String(chosen || field.defaultValue);
    // Also when it is the level in sight: another one may be on its way into the item.
    if (chosen && (await change(chosen)) === false) field.value = field.defaultValue;
  };
  /** Whoever goes on entering keeps what he has there, however late his last level comes into the item. */
  const follow = ref((field) => {
    if (!(field instanceof HTMLInputElement) || field.defaultValue === shown) return;
    // He may have typed the old level again, which looks the same.
    const isLeft = field !== typedIn && field.value === field.defaultValue;
    field.defaultValue = shown;
    if (isLeft) field.value = shown;
  });
  return html`<label class="field level">${label}
    <input type="number" min="1" max=${highest} step="1" ${follow}
      @input=${noteTyping} @change=${read} @blur=${forgetTyping}>
  </label>`;
}
