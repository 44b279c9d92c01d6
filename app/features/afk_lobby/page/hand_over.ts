/** "Prepare AFK items": takes items for the lobby from wherever the player has found them. */

import { html, render } from "lit-html";
import { answerTo } from "../../../page/actions/answers.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { markUsed } from "../../../page/controls/list_selection.ts";
import { doneWith } from "../../../page/controls/pasted_codes.ts";
import { readStored, store } from "../../../page/kept/page_storage.ts";
import { reveal } from "../../../page/reveal.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { linesOf } from "../../../shared/lines_of.ts";
import { invSelectedEntries, pickedItems } from "../../inventory/page/index.ts";
import { activeBl4Entry, bl4SelectedEntries, pickedCodes } from "../../item_catalog/page/index.ts";
import { savedDelivery } from "../../saved_items/page/index.ts";
import { appendLoot, type LootList, listField, listOf } from "./loot_lists.ts";

interface Place {
  items(): readonly { serial: string }[];
  /** What is ticked there. */
  chosen?(): ReadonlySet<unknown>;
  /** The field into which the player has pasted them. */
  pasted?: string;
  help: string;
  /** What the player reads when something among them is no code. */
  invalid: string;
}

const SELECT = "Select items here, then add them to your AFK setup. Review the list before starting AFK.";
const PASTE = "Use one encoded @U serial per line. Adds to your saved setup; review it before starting AFK.";

const NOT_ENCODED =
  "One or more entries are not encoded @U serials. Nothing added. Convert decoded text in Serial Converter first.";
/** There, he can't convert anything. */
const INVALID_IN_CATALOG = "One or more selected items have invalid codes. Nothing added to AFK.";

const textIn = (field: string, pasted = field): Place => ({
  items: () => (getValue(field) ? [{ serial: getValue(field) }] : []),
  pasted,
  help: PASTE,
  invalid: NOT_ENCODED,
});

const places: Readonly<Record<string, Place>> = {
  catalog: { items: bl4SelectedEntries, chosen: pickedCodes, help: SELECT, invalid: INVALID_IN_CATALOG },
  bookmarks: {
    items: () => savedDelivery().items,
    chosen: () => savedDelivery().chosen,
    help: "Select items here, then add them to your AFK setup. For a folder, use Select All in that folder first.",
    invalid: NOT_ENCODED,
  },
  inventory: {
    items: () => invSelectedEntries().map(({ serial = "" }) => ({ serial })),
    chosen: pickedItems,
    help: SELECT,
    invalid: NOT_ENCODED,
  },
  serials: textIn("boostSerialText"),
  converter: textIn("serialToolsSerialized", "serialToolsInput"),
};

const NOTHING = "Select items or enter serials first. Nothing added.";

/** All of them, or none: half a selection would be missed by nobody until a guest lacks it. */
async function add(
  button: HTMLElement,
  items: readonly { serial: string }[],
  list: LootList,
  invalid: string,
): Promise<boolean> {
  const answer = answerTo(button);
  const texts = items.map(({ serial }) => linesOf(serial));
  const isWrong = texts.some((codes) => !codes.length || codes.some(serialValidationMessage));
  if (!items.length || isWrong) {
    answer.tell({ text: items.length ? invalid : NOTHING, kind: "warning" });
    return false;
  }
  const told = await appendLoot(texts.flat(), list);
  answer.tell(told);
  return told.ok;
}

const OPEN_KEY = "zorv.afk-hand-over.v1";

const folds = () => document.querySelectorAll<HTMLDetailsElement>(".afk-handoff");

/** Whoever prepares a lobby wants them on every page. */
function keepOpen(isOpen: boolean): void {
  store(OPEN_KEY, String(isOpen));
  for (const fold of folds()) fold.open = isOpen;
}

const foldOf = (button: HTMLElement) => button.closest<HTMLElement>(".afk-handoff");

async function handOver(button: HTMLElement): Promise<void> {
  const { dataset = {} } = foldOf(button) ?? {};
  const place = places[dataset.afkSource ?? ""];
  const list = listOf(button.dataset.afkHandoff);
  const chosen = place?.chosen?.();
  if (!place || !(await add(button, place.items(), list, place.invalid))) return;
  dataset.afkNewest = list;
  if (chosen) markUsed(chosen);
  if (place.pasted) doneWith(document.getElementById(place.pasted) as HTMLTextAreaElement);
}

/** The list to which the last items went from there. */
function review(button: HTMLElement): void {
  const field = listField(listOf(foldOf(button)?.dataset.afkNewest));
  reveal(field);
  field.scrollIntoView({ block: "center" });
  field.focus({ preventScroll: true });
}

const content = ({ help }: Place) => html`<div class="stack" data-answers="latest">
  <p class="quiet">${help}</p>
  <div class="row">
    <button data-afk-handoff="pool">Add to AFK loot pool</button>
    <button data-afk-handoff="guaranteed">Add to guaranteed items</button>
    <button data-afk-review class="plain">Review AFK list</button>
  </div>
  <p class="line answer" role="status"></p>
</div>`;

export function wireHandOver(): void {
  for (const fold of folds()) {
    const place = places[fold.dataset.afkSource ?? ""];
    if (place) render(content(place), fold);
    fold.open = readStored(OPEN_KEY) === "true";
    fold.addEventListener("toggle", () => keepOpen(fold.open));
  }
  onClick("[data-afk-handoff]", once(handOver));
  onClick("[data-afk-review]", review);
  onClick(
    "#bl4AddThisToAfkBtn",
    once((button) => {
      const entry = activeBl4Entry();
      return add(button, entry ? [entry] : [], "pool", INVALID_IN_CATALOG);
    }),
  );
}
