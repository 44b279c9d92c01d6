/** Beside the editor: the card of the item at which the player is at work there, and the button that keeps it. */

import { answerTo, forgetAnswersIn } from "../../../page/actions/answers.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { bringItemCard } from "../../item_cards/page/index.ts";
import { keepCodes } from "../../saved_items/page/index.ts";
import { collectEditorSerials, editorSerialsNow, onEditorCodes, withCard } from "./editor_codes.ts";
import { editorCard } from "./editor_view.ts";

const {
  editorCardNone,
  editorCardChoice,
  editorCardHost,
  editorCardStatus,
  editorCardLive,
  editorCardRefreshBtn,
  editorSaveItemBtn,
} = elementGroup({
  editorCardNone: "p",
  editorCardChoice: "select",
  editorCardHost: "div",
  editorCardStatus: "p",
  editorCardLive: "input",
  editorCardRefreshBtn: "button",
  editorSaveItemBtn: "button",
});

/** Each card takes the game some time, and who types a level means the last digit. */
const PAUSE_MS = 650;

let selected = "";
let due: number | undefined;
let isDrawing = false;
/** Another card was asked for since. */
let isWanted = false;
/** What was cleared meanwhile is not told of as shown. */
let clearings = 0;

const isSeen = (): boolean => !document.hidden && editorCardHost.closest(".tab-panel.active") !== null;

function clear(told: string): void {
  clearings++;
  clearTimeout(due);
  isWanted = false;
  editorCardHost.replaceChildren();
  setLine(editorCardStatus, told);
}

function schedule(): void {
  if (!selected || !isSeen()) return;
  isWanted = true;
  clearTimeout(due);
  due = window.setTimeout(draw, PAUSE_MS);
}

async function draw(): Promise<void> {
  if (isDrawing || !isWanted || !selected || !isSeen()) return;
  isWanted = false;
  isDrawing = true;
  const before = clearings;
  setLine(editorCardStatus, "Updating card…");
  await bringItemCard(editorCardHost, { serial: selected, name: "Current editor item" });
  isDrawing = false;
  if (before === clearings) setLine(editorCardStatus, "Current editor item");
  if (isWanted) schedule();
}

/** What the player sees follows what he does, unless he has switched that off. */
function follow(): void {
  const isLive = editorCardLive.checked;
  clear(isLive ? "Waiting for edits to settle…" : "Preview paused. Click Refresh card.");
  if (isLive) schedule();
}

function showCodes(): void {
  const all = collectEditorSerials();
  editorCard.hidden = !all.length;
  editorCardNone.hidden = all.length > 0;
  editorSaveItemBtn.disabled = !all.length;
  const codes = withCard(all);
  const [first = ""] = codes;
  selected = codes.length === 1 ? first : codes.includes(selected) ? selected : "";
  editorCardChoice.hidden = codes.length < 2;
  editorCardChoice.replaceChildren(
    new Option("Choose one item to preview", ""),
    ...codes.map((code, at) => new Option(`Item ${at + 1} · ${code.slice(0, 18)}…`, code)),
  );
  editorCardChoice.value = selected;
  if (selected) follow();
  else if (codes.length) clear("Choose one item to preview.");
  else clear(all.length ? "No card here for so short a code." : "Build or select an item to see its card.");
}

function showAgain(): void {
  if (!isSeen()) clear("Preview paused while the editor is hidden.");
  else showCodes();
}

export function wireLiveCard(): void {
  onEditorCodes(showCodes);
  // What was added is another item than the one that is there now.
  onEditorCodes(() => forgetAnswersIn(editorCard));
  onTabShown(showAgain);
  document.addEventListener("visibilitychange", showAgain);
  editorCardLive.addEventListener("change", showCodes);
  editorCardChoice.addEventListener("change", () => {
    selected = editorCardChoice.value;
    showCodes();
  });
  editorCardRefreshBtn.addEventListener("click", () => {
    clear(selected ? "Updating card…" : "Build or choose one item first.");
    schedule();
  });
  onClick("#editorSaveItemBtn", async (button) => {
    const answer = answerTo(button);
    await keepCodes(await editorSerialsNow(), answer);
  });
}
