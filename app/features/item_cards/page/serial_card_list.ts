/** Under a field that holds item codes: what each of them is. */

import { html, nothing, render } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { resolveOfflineRows, type SerialCardRow } from "../../item_resolver/page/index.ts";
import { codesIn } from "./codes_in.ts";
import { fillLegacyBl4ItemCard } from "./fallback_card.ts";

const MOST_AT_ONCE = 40;
const PAUSE_IN_TYPING_MS = 250;

type Row = Pick<SerialCardRow, "ok" | "card" | "message">;

const UNANSWERED: Row = { ok: false, card: null, message: "This item card could not be loaded." };

function tile(code: string, row: Row | undefined) {
  if (!row) return html`<div class="saved-item-card" data-i18n-skip>Loading item card…</div>`;
  const { ok, card, message } = row;
  if (!ok) return html`<div class="serial-card-note"><code>${code}</code><p>${message}</p></div>`;
  const host = document.createElement("div");
  host.className = "saved-item-card";
  host.title = code;
  return fillLegacyBl4ItemCard(host, card);
}

/** Fills the section for as long as it is open. */
export function addPreview(section: HTMLDetailsElement, field: HTMLTextAreaElement): void {
  const answers = newestAnswers();
  // One that is closed has buttons below it, which must not move while somebody types.
  const comesWithCodes = section.open;
  let codes: readonly string[] = [];
  let count = MOST_AT_ONCE;
  let rows: ReadonlyMap<string, Row> = new Map();
  let due: number | undefined;

  const draw = () =>
    render(
      html`
        <summary>${codes.length ? `Item cards (${codes.length})` : "Item cards"}</summary>
        <div class="serial-card-grid">
          ${repeat(
            codes.slice(0, count),
            (code) => code,
            (code) => guard([rows.get(code)], () => tile(code, rows.get(code))),
          )}
          ${count < codes.length ? html`<button @click=${showMore}>Show more cards</button>` : nothing}
        </div>
      `,
      section,
    );

  async function fill(): Promise<void> {
    draw();
    const shown = codes.slice(0, count);
    const found = await answers.wait(resolveOfflineRows(shown));
    if (!found) return;
    rows = new Map(shown.map((code) => [code, found.get(code) ?? UNANSWERED]));
    draw();
  }

  function showMore(): void {
    count += MOST_AT_ONCE;
    void fill();
  }

  function refresh(): void {
    const listed = codesIn(field.value);
    section.hidden = comesWithCodes && listed.length === 0;
    if (!section.open || listed.join() === codes.join()) return;
    codes = listed;
    count = MOST_AT_ONCE;
    void fill();
  }

  function refreshSoon(): void {
    clearTimeout(due);
    due = window.setTimeout(refresh, PAUSE_IN_TYPING_MS);
  }

  for (const edit of ["input", "change", "zorv-value-changed"]) field.addEventListener(edit, refreshSoon);
  section.addEventListener("toggle", refresh);
  draw();
  refresh();
}
