/** Sends what is selected, once the player has read what goes to whom. */

import { html, render } from "lit-html";
import { answerTo, toldProblem } from "../../../page/actions/answers.ts";
import { type Route, refuse } from "../../../page/actions/command.ts";
import { askPlayer, type Question } from "../../../page/actions/dialogs.ts";
import { grouped, setLine, setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { LONGEST_SENT, serialValidationMessage } from "../../../shared/item_serial.ts";
import {
  deliver,
  pinnedDelivery,
  readCopies,
  readDeliveryFields,
  serialActionByMode,
  warnBeside,
} from "../../delivery/page/index.ts";
import { itemArt, rarityOf } from "../../item_cards/page/index.ts";
import { boostScopeOf, choiceProblem, receiverOf, tellFirst, tellWhom } from "../../party/page/index.ts";
import { openPinDialog } from "../../quick_menu/page/index.ts";
import { type DeliveryItem, savedDelivery } from "./delivery_source.ts";
import { factsOf, learnFacts } from "./item_facts.ts";
import { listOfNames, shownName } from "./list_view.ts";
import { serialLines } from "./saved_list.ts";

export const deliveryEls = elementGroup({
  savedDeliverySelection: "p",
  savedDeliveryPictures: "div",
  savedDeliveryWhom: "p",
  savedSendMode: "select",
  savedSendBtn: "button",
  bookmarkTargetField: "label",
  bookmarkTargetSelect: "select",
  bookmarkSerialCopies: "input",
  bookmarkOverrideLevel: "input",
  bookmarkDeliveryLevel: "input",
  bookmarkOutput: "pre",
  savedDeliveryFold: "details",
});
const els = deliveryEls;
export const { bookmarkOutput } = els;

const LABEL = "Serial Bookmarks";
const MOST_FAILURES = 6;

const readFields = () =>
  readDeliveryFields({
    override: els.bookmarkOverrideLevel,
    level: els.bookmarkDeliveryLevel,
    copies: els.bookmarkSerialCopies,
  });

/** As many as have room. */
const MOST_PICTURES = 4;

const warnOfCodes = warnBeside(els.savedSendBtn);

/** What the button would do now. */
export function renderSavedDeliverySelection(): void {
  const { label, items } = savedDelivery();
  setLine(els.savedDeliverySelection, `${grouped(items.length)} item(s) selected · ${label}`);
  els.savedSendBtn.disabled = items.length === 0;
  warnOfCodes(items.flatMap((item) => serialLines([item]).map((code) => ({ code, name: shownName(item) }))));
  drawPictures(items.slice(0, MOST_PICTURES));
  drawWhom();
}

function drawPictures(items: readonly DeliveryItem[]): void {
  const pictures = items.map((item) => {
    const facts = factsOf(item);
    return html`<span data-rarity=${rarityOf(facts)} title=${item.name}>${itemArt(facts)}</span>`;
  });
  render(pictures, els.savedDeliveryPictures);
  void learnFacts(items);
}

/** Whoever is chosen, and how much he gets. */
export function drawWhom(): void {
  const mode = boostScopeOf(els.savedSendMode.value);
  const count = serialLines(savedDelivery().items).length * readCopies(els.bookmarkSerialCopies);
  const words = count === 1 ? "1 item goes to" : `${grouped(count)} items go to`;
  if (count) tellWhom(els.savedDeliveryWhom, words, mode, els.bookmarkTargetSelect);
  else tellFirst(els.savedDeliveryWhom, "Select items first.");
}

/** In a low window, the editor has pushed it out of sight. */
export const showDelivery = (): void =>
  els.savedSendBtn.closest("[data-answers]")?.scrollIntoView({ block: "nearest" });

/** Only what counts is shown. */
export function showDeliveryFields(): void {
  els.bookmarkTargetField.hidden = els.savedSendMode.value !== "selected";
  els.bookmarkDeliveryLevel.disabled = !els.bookmarkOverrideLevel.checked;
}

const sourceOf = (items: readonly DeliveryItem[]): string =>
  items.length === 1 ? `"${items[0]?.name || "selected bookmark"}"` : `${items.length} bookmark row(s)`;

function failuresIn(lines: readonly string[]): string[] {
  const failures = lines.flatMap((line, at) => {
    const isLong = line.length > LONGEST_SENT;
    const problem = serialValidationMessage(line) || (isLong && "The code is longer than the game takes.");
    return problem ? `#${at + 1}: ${problem}` : [];
  });
  const more = failures.length - MOST_FAILURES;
  return more > 0 ? [...failures.slice(0, MOST_FAILURES), `...and ${more} more.`] : failures;
}

export async function sendBookmarkSerial(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  const mode = boostScopeOf(els.savedSendMode.value);
  const { items, chosen } = savedDelivery();
  const lines = serialLines(items);
  const stop = (text: string, ...details: string[]) => {
    setOutput(bookmarkOutput, details.join("\n"));
    if (details.length) els.savedDeliveryFold.open = true;
    answer.tell({ text, kind: "warning" });
  };
  if (!items.length) return stop("Select one or more saved serial bookmarks first.");
  if (!lines.length) return stop("Selected bookmarks did not contain any deliverable @U serials.");
  const failures = failuresIn(lines);
  if (failures.length) {
    return stop(
      "Selected bookmarks include invalid serials. Fix or uncheck them before delivery.",
      ...failures,
    );
  }
  const problem = () => choiceProblem(mode, els.bookmarkTargetSelect);
  if (problem()) return answer.tell(toldProblem(problem));

  const fields = readFields();
  const { copies, override, level } = fields;
  const total = lines.length * copies;
  const { destination, route: send } = receiverOf(mode, els.bookmarkTargetSelect);
  const times = copies > 1 ? ` (${copies} copies each → ${total} total)` : "";
  const text = `Deliver ${lines.length} serial(s)${times} from ${sourceOf(items)} to ${destination}?`;
  const question: Question = {
    name: "savedDeliveryConfirm",
    title: "Confirm saved item delivery",
    text: override ? `${text}\n\nAt level ${level}.` : text,
    more: items.length > 1 ? listOfNames(items) : undefined,
    confirm: "Send items",
    isFinal: false,
  };
  const route: Route = async (command) => {
    if (!(await askPlayer(question))) return refuse(command, "Serial bookmark delivery cancelled.");
    const summary = [
      "Sending Serial Bookmarks delivery:",
      `Destination: ${destination}`,
      `Bookmark rows: ${items.length}`,
      `Unique serials: ${lines.length}`,
      `Copies: ${copies}`,
      `Total delivered: ${total}`,
      ...items.map(({ name, group }) => `${name || "Untitled Serial"} | ${group || "Default"}`),
    ];
    setOutput(bookmarkOutput, summary.join("\n"));
    return send(command);
  };
  const names = items.map(shownName);
  await deliver({ ...fields, mode, text: lines.join("\n"), names, answer, chosen, label: LABEL, route });
}

/** A slot of the Quick Menu gives what is selected now. */
export async function pinSelectedItems(button: HTMLElement): Promise<void> {
  const { items } = savedDelivery();
  const text = serialLines(items).join("\n");
  if (!text) {
    return answerTo(button).tell({ text: "Select one or more bookmarks before + QM.", kind: "warning" });
  }
  const [first] = items;
  const label = items.length > 1 ? `${items.length} Bookmarks` : first?.name || "Bookmark Serial";
  const action = serialActionByMode(boostScopeOf(els.savedSendMode.value));
  await openPinDialog(action, pinnedDelivery({ ...readFields(), text, label: LABEL }), label);
}
