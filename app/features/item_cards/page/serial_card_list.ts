/** Under a field that holds item codes: what each of them is. */

import { html, nothing, render } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { codesIn } from "../../../shared/item_serial.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { resolveOfflineRows, type SerialCardRow } from "../../item_resolver/page/index.ts";
import {
  headlinesOf,
  invDisplayName,
  kindOf,
  missingStatsOf,
  perkLinesOf,
  primaryStatsOf,
  rarityOf,
  redLinesOf,
  secondaryStatsOf,
} from "./card_facts.ts";
import { savedItemCard } from "./card_tiles.ts";
import { itemArt } from "./item_face.ts";

const MOST_AT_ONCE = 40;
const PAUSE_IN_TYPING_MS = 250;

type Row = Pick<SerialCardRow, "ok" | "card" | "message" | "human" | "isUnread">;

const UNANSWERED: Row = {
  ok: false,
  card: null,
  message: "This item card could not be loaded.",
  isUnread: true,
};

const joined = (parts: readonly string[], by: string): string => parts.filter(Boolean).join(by);

/** All that is known of an item, in plain lines. */
function allItemWords(entry: unknown) {
  const item = recordOf(entry);
  const level = numberOf(item.level);
  const stats = [...headlinesOf(item), ...primaryStatsOf(item), ...secondaryStatsOf(item)];
  const lines = [
    joined([textOf(item.manufacturer), kindOf(item)], " "),
    joined([level === undefined ? "" : `Lvl ${level}`, textOf(item.damage_type, item.element)], " · "),
    joined([textOf(item.rarity), ...stats.map(({ value, label }) => joined([value, label], " "))], " · "),
    missingStatsOf(item),
    ...perkLinesOf(item),
    ...redLinesOf(item),
  ];
  return html`<strong>${invDisplayName(item)}</strong>${lines.map((line) => html`<span>${line}</span>`)}`;
}

/** Its words are there at once, and stay when there is no picture. */
function tile(code: string, row: Row | undefined) {
  if (!row)
    return html`<div class="code-card item">${itemArt(row)}<p class="quiet">Loading item card…</p></div>`;
  const { ok, card, message, human, isUnread } = row;
  const words = ok
    ? html`<div class="item-words" data-i18n-skip>${allItemWords(card)}</div>`
    : html`<div class="item-words"><code>${code}</code><span>${message}</span></div>`;
  // What is no item has no picture.
  const picture = ok || human || isUnread ? savedItemCard({ serial: code }) : undefined;
  return html`<div class="code-card item" data-rarity=${rarityOf(card)} title=${code}>${itemArt(card, picture)}${words}</div>`;
}

/** Fills the section for as long as it is open. */
export function addPreview(section: HTMLDetailsElement, field: HTMLTextAreaElement): void {
  const answers = newestAnswers();
  // One that is closed has buttons below it, which must not move while somebody types.
  const comesWithCodes = section.open && section.dataset.always === undefined;
  let codes: readonly string[] = [];
  let count = MOST_AT_ONCE;
  let rows: ReadonlyMap<string, Row> = new Map();
  let due: number | undefined;

  const draw = () =>
    render(
      html`
        <summary>${codes.length ? `Item cards (${codes.length})` : "Item cards"}</summary>
        <div class="serial-card-grid">
          ${codes.length || comesWithCodes ? nothing : html`<p class="quiet">Paste a code to see its item.</p>`}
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

  function refresh(text: string): void {
    const listed = codesIn(text);
    section.hidden = comesWithCodes && listed.length === 0;
    const isSame = listed.join() === codes.join();
    const isUnread = codes.some((code) => rows.get(code)?.isUnread);
    if (!section.open || (isSame && !isUnread)) return;
    codes = listed;
    if (!isSame) count = MOST_AT_ONCE;
    void fill();
  }

  /** With what is there now: while the player types on, a converter's field may be empty by then. */
  function refreshSoon(): void {
    clearTimeout(due);
    due = window.setTimeout(refresh, PAUSE_IN_TYPING_MS, field.value);
  }

  // Whoever sees an empty one soon pastes a code, and what reads it may take seconds to start.
  const prepare = (changes: IntersectionObserverEntry[]): void => {
    // A busy page tells in one go that it was out of sight, and that it no longer is.
    if (changes.some(({ isIntersecting }) => isIntersecting)) void zorv.prepareItemTools();
  };
  if (section.dataset.always !== undefined) new IntersectionObserver(prepare).observe(section);
  for (const edit of ["input", "change", "zorv-value-changed"]) field.addEventListener(edit, refreshSoon);
  section.addEventListener("toggle", () => refresh(field.value));
  draw();
  refresh(field.value);
}
