/** The lists of items in the save, and beside them what can be done with those that are selected. */

import { html, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { repeat } from "lit-html/directives/repeat.js";
import { itemDrawing } from "../../../item_cards/shared/index.ts";
import { APP_ORIGIN } from "../application.ts";
import { kindOfItem } from "../build/parts.ts";
import { drawParts, partsOfKind } from "../build/parts_view.ts";
import { giveControls } from "../give_items.ts";
import { factsOf, itemOf, nameOf } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL, levelField } from "../level_field.ts";
import { drawWaiting, redraw } from "../redraw.ts";
import { drawLine, once, tell } from "../status_line.ts";
import { type ItemRow, titleOf } from "./draft.ts";
import {
  addPasted,
  changeParts,
  codesOfSelected,
  copyCodes,
  itemAt,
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
    saveState.filter = (target as HTMLInputElement).value;
    redraw();
  };
  return html`<div class="work">
    <section class="items">
      <div class="find">
        <div class="segments" role="group" aria-label="Lists of items">
          ${lists.map(
            (list, at) => html`<button class=${at === saveState.list ? "active" : ""}
              aria-pressed=${at === saveState.list} @click=${() => showList(at)}>${titleOf(list)}
              <span>${list.rows.length}</span></button>`,
          )}
        </div>
        <input type="search" placeholder="Search" aria-label="Search" .value=${saveState.filter} @input=${search}>
        <button ?disabled=${listForNew() < 0} aria-expanded=${saveState.isAdding} @click=${toggleAdding}>Add items…</button>
      </div>
      ${saveState.isAdding ? drawAdding() : ""}
      <ul class="item-list" data-one-stop>
        ${repeat(rows, ({ id }) => id, drawRow)}
        ${rows.length ? "" : html`<li class="quiet">${saveState.filter ? "No item fits the search." : "This list is empty."}</li>`}
      </ul>
      <div class="row">
        <p class="quiet">${`${saveState.selected.size} selected`}</p>
        <button class="plain push" ?disabled=${!rows.length} @click=${() => select(rows.map(({ id }) => id))}>Select All</button>
      </div>
    </section>
    ${drawSelection()}
  </div>`;
}

function toggleAdding(): void {
  saveState.isAdding = !saveState.isAdding;
  tell(addLine, "");
  // The codes are on the clipboard.
  drawWaiting();
  document.querySelector("textarea")?.focus();
}

function drawAdding() {
  const submit = ({ target }: SubmitEvent) =>
    void addPasted(new FormData(target as HTMLFormElement).get("codes") as string);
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
  const { type = "", rarity = "", level } = item ?? {};
  return html`<li class="item" data-rarity=${rarity.toLowerCase()} @click=${(event: MouseEvent) => selectRow(row, event)}>
    <span class="art"><img src=${APP_ORIGIN + itemDrawing(type, rarity)} alt=""></span>
    <button aria-pressed=${saveState.selected.has(row.id)}>
      <strong class="item-name cut">${nameOf(item)}</strong>
      <small class="cut">${drawMark(row)}<span class="item-name">${item?.problem || factsOf(item) || row.code}</span></small>
      <b title="Level">${level || "–"}</b>
    </button>
  </li>`;
}

function drawMark({ code, stored }: ItemRow) {
  if (code === stored?.code) return "";
  return html`<span class="mark">${stored ? "Changed" : "New"}</span> `;
}

function drawSelection() {
  const rows = selectedRows();
  const [row] = rows;
  if (!row) {
    return html`<aside class="panel one none">
      <img src="${APP_ORIGIN}/art/items.svg" alt="">
      <div class="selection">
        ${itemLine.text ? drawLine(itemLine) : html`<p class="line">Click an item to change it or to send it.</p>`}
      </div>
    </aside>`;
  }
  const items = rows.map(({ code }) => itemOf(code));
  const isOne = rows.length === 1;
  return html`<aside class="panel one">
    <div class="card-place"></div>
    <div class="stack selection">
      ${keyed(
        saveState.selected,
        levelField({
          label: "Level",
          level: new Set(items.map((item) => item?.level)).size === 1 ? items[0]?.level : undefined,
          highest: HIGHEST_ITEM_LEVEL,
          change: setLevel,
        }),
      )}
      <button ?disabled=${itemLine.isBusy} @click=${copyCodes}>Copy Serial</button>
      <button class="danger" ?disabled=${itemLine.isBusy} @click=${once(takeOut)}>Take out</button>
      ${giveControls(codesOfSelected, itemLine, rows.length)}
      ${drawLine(itemLine)}
    </div>
    ${isOne ? drawPartsOf(row) : ""}
  </aside>`;
}

function drawPartsOf({ id }: ItemRow) {
  const item = itemAt(id);
  if (!item) return "";
  const { parts: known, problem } = partsOfKind(kindOfItem(item));
  if (problem) {
    return html`<p class="line warning" role="status"><span>Its parts can't be shown yet.</span> <span>${problem}</span></p>`;
  }
  if (!known.length) return "";
  return drawParts({ parts: item.parts, known, change: (edit) => changeParts(id, edit) });
}
