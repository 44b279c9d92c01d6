/** The lists of items in the save, and what can be done with those that are selected. */

import { html, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { repeat } from "lit-html/directives/repeat.js";
import { buildSelected } from "../build/builder.ts";
import { giveControls } from "../give_items.ts";
import { factsOf, itemOf, nameOf } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL, levelField } from "../level_field.ts";
import { redraw } from "../redraw.ts";
import { drawLine, once, tell } from "../status_line.ts";
import { type ItemRow, titleOf } from "./draft.ts";
import {
  addPasted,
  copyCodes,
  listForNew,
  rowsShown,
  select,
  selectRow,
  setLevel,
  showList,
  takeOut,
} from "./item_edits.ts";
import { saveState, selectedRows } from "./session.ts";

const { itemLine, addLine } = saveState;

export function drawItems(): TemplateResult {
  const lists = saveState.session?.drafts[0].lists ?? [];
  const rows = rowsShown();
  const search = ({ target }: Event) => {
    saveState.filter = (target as HTMLInputElement).value.trim();
    redraw();
  };
  return html`
    <section class="panel items">
      <div class="row toolbar">
        <div class="segments" role="group" aria-label="Lists of items">
          ${lists.map(
            (list, at) => html`<button class=${at === saveState.list ? "active" : ""}
              aria-pressed=${at === saveState.list} @click=${() => showList(at)}>${titleOf(list)}
              <span class="quiet">${list.rows.length}</span></button>`,
          )}
        </div>
        <input type="search" placeholder="Search" aria-label="Search" .value=${saveState.filter} @input=${search}>
        <button class="plain" ?disabled=${!rows.length} @click=${() => select(rows.map(({ id }) => id))}>Select All</button>
        <button ?disabled=${listForNew() < 0} aria-expanded=${saveState.isAdding} @click=${toggleAdding}>Add items…</button>
      </div>
      ${saveState.isAdding ? drawAdding() : ""}
      <ul class="item-list">
        ${repeat(rows, ({ id }) => id, drawRow)}
        ${rows.length ? "" : html`<li class="quiet">${saveState.filter ? "No item fits the search." : "This list is empty."}</li>`}
      </ul>
      ${drawSelection()}
    </section>`;
}

function toggleAdding(): void {
  saveState.isAdding = !saveState.isAdding;
  tell(addLine, "");
}

function drawAdding() {
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    void addPasted(new FormData(event.target as HTMLFormElement).get("codes") as string);
  };
  return html`<form class="stack" @submit=${submit}>
    <label class="field">Item codes · paste one or many
      <textarea name="codes" class="code" rows="3" spellcheck="false" required placeholder="Paste @U codes, one per line"></textarea>
    </label>
    <div class="row">
      <button class="primary" ?disabled=${addLine.isBusy}>Add</button>
      ${drawLine(addLine)}
    </div>
  </form>`;
}

function drawRow(row: ItemRow) {
  const item = itemOf(row.code);
  return html`<li data-rarity=${item?.rarity.toLowerCase() ?? ""}>
    <button aria-pressed=${saveState.selected.has(row.id)} @click=${(event: MouseEvent) => selectRow(row, event)}>
      <b class="item-name">${nameOf(item)}</b>
      <span class="item-name quiet">${item?.problem || factsOf(item) || row.code}</span>
      <span class="item-level">${drawMark(row)}<span class="quiet">Level</span> ${item?.level || "–"}</span>
    </button>
  </li>`;
}

function drawMark({ code, stored }: ItemRow) {
  if (code === stored?.code) return "";
  return html`<span class="mark">${stored ? "Changed" : "New"}</span>`;
}

function drawSelection() {
  const rows = selectedRows();
  const [row] = rows;
  if (!row) {
    const hint = html`<p class="line">Click an item to change it or to send it.</p>`;
    return html`<div class="selection">${itemLine.text ? drawLine(itemLine) : hint}</div>`;
  }
  const items = rows.map(({ code }) => itemOf(code));
  const isOne = rows.length === 1;
  return html`
    <div class="selection">
      <div class="row">
        ${isOne ? html`<b class="item-name">${nameOf(items[0])}</b>` : html`<b>${`${rows.length} selected`}</b>`}
        ${drawLine(itemLine)}
      </div>
      <div class="fields">
        ${keyed(
          saveState.selected,
          levelField({
            label: "Level",
            level: new Set(items.map((item) => item?.level)).size === 1 ? items[0]?.level : undefined,
            highest: HIGHEST_ITEM_LEVEL,
            change: setLevel,
          }),
        )}
        <button ?disabled=${!isOne || Boolean(items[0]?.problem)} @click=${buildSelected}>Change parts</button>
        <button @click=${copyCodes}>Copy Serial</button>
        <button class="danger" @click=${once(takeOut)}>Take out</button>
        <span class="push"></span>
        ${giveControls(() => selectedRows().map(({ code }) => code), itemLine)}
      </div>
    </div>`;
}
