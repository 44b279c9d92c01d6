/** The parts of an item, each to be exchanged for another of its group. */

import { html, type TemplateResult } from "lit-html";
import type { KindPart } from "../../../item_resolver/shared/index.ts";
import { choice } from "../choice.ts";
import { redraw } from "../redraw.ts";
import { readItemData } from "../service.ts";

type Parts = readonly string[];

interface PartsView {
  parts: Parts;
  /** All that an item of its kind may have. */
  known: readonly KindPart[];
  /** Comes to false when it can't be. */
  change(edit: (parts: Parts) => Parts): unknown;
}

export function drawParts({ parts, known, change }: PartsView): TemplateResult {
  const exchange = (at: number, ...tokens: string[]) =>
    change((present) => present.toSpliced(at, 1, ...tokens));
  const optionOf = ({ token, name }: KindPart) => ({ value: token, text: name });
  return html`<ul class="parts">
    ${parts.map((token, at) => {
      const part = known.find((other) => other.token === token);
      const group = part?.group ?? "Part";
      return html`<li title=${part?.text ?? ""}>
        <label class="field part-name">
          <span>${group}</span>
          ${
            part
              ? choice({
                  options: known.filter((other) => other.group === group).map(optionOf),
                  chosen: token,
                  choose: (chosen) => exchange(at, chosen),
                })
              : html`<code>${token}</code>`
          }
        </label>
        <button class="plain" title="Leave this part out" aria-label="Leave this part out" @click=${() => exchange(at)}>×</button>
        ${part?.text ? html`<p class="part-name quiet small">${part.text}</p>` : ""}
      </li>`;
    })}
    <li>
      <label class="field">Add a part
        ${choice({
          options: known.map((part) => ({ ...optionOf(part), group: part.group })),
          chosen: undefined,
          idle: "Choose a part",
          choose: (token) => change((present) => [...present, token]),
        })}
      </label>
    </li>
  </ul>`;
}

const byKind = new Map<number, readonly KindPart[]>();

/** Those of a kind of item; none until they have come. */
export function partsOfKind(kind: number): readonly KindPart[] {
  const known = byKind.get(kind);
  if (known) return known;
  byKind.set(kind, []);
  readItemData(kind)
    .then(({ parts }) => void byKind.set(kind, parts))
    // The next look asks again.
    .catch(() => void byKind.delete(kind))
    .finally(redraw);
  return [];
}
