/** Sends codes to players, once the player has read here what goes to whom. */

import { answerTo, toldProblem } from "../../../page/actions/answers.ts";
import { gameProblem, isGameThere } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { elementGroup } from "../../../page/elements.ts";
import { grouped, setOutput } from "../../../page/lines.ts";
import { stateSlice } from "../../../page/state.ts";
import {
  deliver,
  pinnedDelivery,
  readDeliveryFields,
  serialActionByMode,
} from "../../delivery/page/index.ts";
import { boostScopeOf, choiceProblem, receiverOf, type Scope } from "../../party/page/index.ts";
import { openPinDialog } from "../../quick_menu/page/index.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { bl4SearchInput } from "./catalog_state.ts";
import { chosenItems, serialText } from "./chosen_codes.ts";
import { drawQuestion, type PendingDelivery } from "./delivery_question.ts";
import type { CatalogItem } from "./known_items.ts";
import { type LevelCheck, withoutStuckCodes } from "./level_check.ts";

const els = elementGroup({
  bl4TargetSelect: "select",
  bl4OverrideLevel: "select",
  bl4DeliveryLevel: "input",
  bl4SerialCopies: "input",
  bl4DeliveryFields: "div",
  bl4SendButtonRow: "div",
  bl4InlineConfirm: "div",
  bl4InlineConfirmOk: "button",
  bl4Output: "pre",
});
export const { bl4Output } = els;

const LABEL = "BL4 Codes";

const readFields = () =>
  readDeliveryFields({
    override: els.bl4OverrideLevel,
    level: els.bl4DeliveryLevel,
    copies: els.bl4SerialCopies,
  });

const sendState = stateSlice({
  /** From the click on: waits for the player's word. */
  bl4PendingDelivery: undefined as PendingDelivery | undefined,
});

const isPending = (delivery = sendState.bl4PendingDelivery): boolean =>
  delivery !== undefined && delivery === sendState.bl4PendingDelivery;

/** One at a time. Until the answer, the fields stay as it was asked with them. */
function keepPending(delivery?: PendingDelivery): void {
  sendState.bl4PendingDelivery = delivery;
  els.bl4DeliveryFields.inert = delivery !== undefined;
  for (const button of document.querySelectorAll<HTMLButtonElement>("[data-bl4-send-mode]")) {
    button.disabled = delivery !== undefined;
  }
  if (!delivery) els.bl4InlineConfirm.hidePopover();
}

/** The answer stands beside the buttons of the delivery, wherever it was asked for. */
const answerOf = (mode: Scope) =>
  answerTo(els.bl4SendButtonRow.querySelector(`[data-bl4-send-mode=${mode}]`) ?? els.bl4SendButtonRow);

async function checkLevels({ items, override, level, answer }: PendingDelivery) {
  const all: LevelCheck<CatalogItem> = { codes: items, failures: [] };
  if (!override) return all;
  const checking = `Checking ${grouped(items.length)} BL4 serial(s) for level override...`;
  answer.tell({ text: checking, kind: "warning", isOpen: true });
  const request = zorv.serialDecodeCheck({ text: serialText(items), level });
  const { ok, message, results = [] } = await toolAnswer(request);
  if (!ok) {
    // The game can change the level as well.
    appendActivity(`BL4 level override preflight unavailable: ${message}`);
    return all;
  }
  const check = withoutStuckCodes(items, results);
  const deliverable = check.codes.length;
  const skipped = items.length - deliverable;
  if (!deliverable) {
    appendActivity(`BL4 level override blocked: all ${skipped} selected serial(s) could not be decoded.`);
  } else if (skipped) {
    appendActivity(`BL4 level override skipped ${skipped} serial(s); ${deliverable} still deliverable.`);
  }
  return check;
}

export async function sendBl4Serial(button: HTMLElement): Promise<void> {
  const mode = boostScopeOf(button.dataset.bl4SendMode ?? "");
  const answer = answerOf(mode);
  if (!(await isGameThere())) return answer.tell(toldProblem(gameProblem));
  if (isPending()) return;
  const items = chosenItems();
  if (!items.length) return answer.tell({ text: "Select a BL4 code before delivery.", kind: "warning" });
  const problem = () => (mode === "selected" ? choiceProblem(els.bl4TargetSelect) : "");
  if (problem()) return answer.tell(toldProblem(problem));

  const delivery = {
    ...{ mode, answer, items, ...receiverOf(mode, els.bl4TargetSelect) },
    ...{ ...readFields(), codes: items, failures: [] },
  };
  keepPending(delivery);
  Object.assign(delivery, await checkLevels(delivery));
  if (!isPending(delivery)) return;
  if (delivery.codes.length) return ask(delivery, button);
  keepPending();
  const text = "Level override cannot be applied to any selected code. Nothing will be delivered.";
  answer.tell({ text, kind: "bad", details: delivery.failures.join("; ") });
}

/** Beside the buttons: in their place, a second click on one of them would be taken for the answer. */
function ask(delivery: PendingDelivery, button: HTMLElement): void {
  // That also brings the line below them into sight, so that nothing moves when the answer comes.
  delivery.answer.tell({ text: "Waiting for your answer.", kind: "warning", isOpen: true });
  drawQuestion(delivery);
  els.bl4InlineConfirm.showPopover({ source: button.parentElement ?? button });
  els.bl4InlineConfirmOk.focus({ preventScroll: true });
}

/** The question was about something else. */
function withdraw(): void {
  const { bl4PendingDelivery: delivery } = sendState;
  if (!delivery) return;
  keepPending();
  delivery.answer.tell({ text: "BL4 delivery cancelled.", kind: "warning" });
}

/** What the player has read is what is sent: when he chooses anew, he is asked anew. */
export function reviewQuestion(): void {
  const { bl4PendingDelivery: delivery } = sendState;
  if (!delivery) return;
  if (serialText(chosenItems()) === serialText(delivery.items)) drawQuestion(delivery);
  else withdraw();
}

/** What the player does next is to look for other codes. */
const backToSearch = (): void => bl4SearchInput.focus({ preventScroll: true });

export function cancelBl4InlineDelivery(): void {
  withdraw();
  backToSearch();
}

export async function confirmBl4InlineDelivery(): Promise<void> {
  const { bl4PendingDelivery: delivery } = sendState;
  if (!delivery) return;
  keepPending();
  backToSearch();
  const { mode, codes, items, destination, copies } = delivery;
  const skipped = items.length - codes.length;
  const summary = [
    "Sending BL4 code delivery:",
    `Action: ${serialActionByMode(mode)}`,
    `Destination: ${destination}`,
    `Selected codes: ${codes.length}`,
    `Copies: ${copies}`,
    `Total delivered: ${codes.length * copies}`,
    ...codes.map(({ name }) => name || "Selected BL4 code"),
    ...(skipped ? ["", `Skipped by level override: ${skipped}`] : []),
  ];
  setOutput(bl4Output, summary.join("\n"));
  await deliver({
    ...delivery,
    text: serialText(codes),
    label: LABEL,
  });
}

/** A slot of the Quick Menu gives what is picked now. */
export async function pinSelectedCodes(button: HTMLElement): Promise<void> {
  const items = chosenItems();
  const [first] = items;
  if (!first) {
    return answerTo(button).tell({ text: "Select one or more BL4 codes before + QM.", kind: "warning" });
  }
  const label = items.length > 1 ? `${items.length} BL4 Codes` : first.name || "BL4 Code";
  const action = serialActionByMode(boostScopeOf(button.dataset.bl4Pin ?? ""));
  await openPinDialog(
    action,
    pinnedDelivery({ ...readFields(), text: serialText(items), label: LABEL }),
    label,
  );
}
