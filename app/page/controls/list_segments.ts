/**
 * A choice of a few as buttons beside each other: `<select data-segments>`. The list itself is out of sight then, and
 * remains what everybody else asks and fills.
 */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { isData, originalText } from "../language/page_translator.ts";
import { changeAbove } from "./unmeant_clicks.ts";

/** As if the player had. */
export function chooseIn(list: HTMLSelectElement, value: string): void {
  list.value = value;
  list.dispatchEvent(new Event("change", { bubbles: true }));
}

function segmentsOf(list: HTMLSelectElement): () => void {
  const segments = document.createElement("fieldset");
  segments.className = "segments";
  segments.ariaLabel = list.ariaLabel;
  list.hidden = true;
  list.before(segments);
  // Buttons nearby say whom they reach, and may need another line for it.
  const choose = (value: string) =>
    changeAbove(segments.parentElement ?? segments, () => chooseIn(list, value));
  return () => {
    const options = Array.from(list.options);
    const choices = options.filter(({ value }) => value);
    // Without any, the list says why.
    const words = choices.length ? [] : options.slice(0, 1);
    render(
      [
        ...words.map((option) => html`<span class="quiet">${originalText(option)}</span>`),
        // Whoever has the focus on one keeps it, however many come before it.
        repeat(
          choices,
          ({ value }) => value,
          (option) => html`<button
            data-chooses=${option.value}
            aria-pressed=${option.selected}
            data-i18n-skip=${isData(option) ? "" : nothing}
            @click=${() => choose(option.value)}
          >${originalText(option)}</button>`,
        ),
      ],
      segments,
    );
  };
}

let draws: (() => void)[] = [];

/** After whatever has filled such a list, or chosen in it. */
export function drawListSegments(): void {
  for (const draw of draws) draw();
}

export function wireListSegments(): void {
  draws = Array.from(document.querySelectorAll<HTMLSelectElement>("select[data-segments]"), segmentsOf);
  document.addEventListener("change", drawListSegments);
  drawListSegments();
}
