/** The parts of an item, each to be exchanged for another of its group. */

import { html, type TemplateResult } from "lit-html";
import { messageOf } from "../../../../shared/errors.ts";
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
      return html`<li data-part=${token} title=${part?.text ?? ""}>
        <label id="part${at}" class="field part-name">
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
        <button id="leave${at}" class="plain" title="Leave this part out" aria-label="Leave this part out"
          aria-labelledby="leave${at} part${at}" @click=${() => exchange(at)}>×</button>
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
          takeBack: () => change((present) => present.slice(0, -1)),
        })}
      </label>
    </li>
  </ul>`;
}

interface KnownParts {
  /** None until they have come. */
  parts: readonly KindPart[];
  /** Why they could not be had the last time; empty when they could. */
  problem: string;
}

const byKind = new Map<number, KnownParts>();
/** Those that were asked for. A failure is not asked for again at once: each look would be followed by the next one. */
const asked = new Set<number>();
const PAUSE_MS = 3000;

/** Those of a kind of item. */
export function partsOfKind(kind: number): KnownParts {
  if (!asked.has(kind)) void readParts(kind);
  return byKind.get(kind) ?? { parts: [], problem: "" };
}

async function readParts(kind: number): Promise<void> {
  asked.add(kind);
  try {
    const { parts } = await readItemData(kind);
    byKind.set(kind, { parts, problem: "" });
  } catch (error) {
    byKind.set(kind, { parts: [], problem: messageOf(error) });
    setTimeout(() => {
      asked.delete(kind);
      redraw();
    }, PAUSE_MS);
  }
  redraw();
}
