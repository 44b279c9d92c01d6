/** Sends codes to players, once the player has read here what goes to whom. */

import { html, render } from "lit-html";
import { answerTo, toldProblem } from "../../../page/actions/answers.ts";
import { gameProblem, isGameThere, toGame } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { elementGroup } from "../../../page/elements.ts";
import { grouped, setLine, setOutput } from "../../../page/lines.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import {
  deliver,
  pinnedDelivery,
  readDeliveryFields,
  serialActionByMode,
} from "../../delivery/page/index.ts";
import {
  boostScopeOf,
  choiceProblem,
  keepChoice,
  labelOfTarget,
  partyState,
  type Scope,
  scopeLabel,
  toPlayer,
} from "../../party/page/index.ts";
import { openPinDialog } from "../../quick_menu/page/index.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { bl4SearchInput, bl4SelectedEntries } from "./catalog_state.ts";
import { type CatalogItem, itemOf } from "./known_items.ts";
import { type LevelCheck, withoutStuckCodes } from "./level_check.ts";
import { bl4ValidSerialEntries } from "./select_codes.ts";

const els = elementGroup({
  bl4DeliveryItems: "span",
  bl4DeliveryFields: "div",
  bl4TargetSelect: "select",
  bl4OverrideLevel: "select",
  bl4DeliveryLevel: "input",
  bl4SerialCopies: "input",
  bl4SendButtonRow: "div",
  bl4InlineConfirm: "div",
  bl4InlineConfirmMessage: "div",
  bl4InlineConfirmOk: "button",
  bl4DeliveryStatus: "p",
  bl4Output: "pre",
});
export const { bl4Output } = els;

const LABEL = "BL4 Codes";

interface PendingDelivery extends LevelCheck<CatalogItem>, ReturnType<typeof readFields> {
  mode: Scope;
  /** How many were left out, as their level can't be changed. */
  skipped: number;
  /** As the player reads it. */
  destination: string;
  /** The one whom the question names, whoever is chosen by the time of the answer. */
  receiver: string;
}

const sendState = stateSlice({
  /** Waits for the player's word. */
  bl4PendingDelivery: undefined as PendingDelivery | undefined,
});

const readFields = () =>
  readDeliveryFields({
    override: els.bl4OverrideLevel,
    level: els.bl4DeliveryLevel,
    copies: els.bl4SerialCopies,
  });

const chosenItems = (): readonly CatalogItem[] => bl4ValidSerialEntries(bl4SelectedEntries()).map(itemOf);

const serialText = (items: readonly CatalogItem[]): string =>
  items.map(({ serial }) => serial.trim()).join("\n");

const checks = newestAnswers();

/** The answer stands beside the buttons of the delivery, wherever it was asked for. */
const answerOf = (mode: Scope) =>
  answerTo(els.bl4SendButtonRow.querySelector(`[data-bl4-send-mode=${mode}]`) ?? els.bl4SendButtonRow);

/** What the buttons would send now. */
export function drawDeliveryItems(): void {
  const items = chosenItems();
  els.bl4DeliveryItems.toggleAttribute("data-i18n-skip", items.length === 1);
  setLine(els.bl4DeliveryItems, items.length ? namesOf(items) : "");
}

const namesOf = (items: readonly CatalogItem[]): string =>
  items.length > 1 ? `${grouped(items.length)} selected BL4 codes` : items[0]?.name || "selected BL4 code";

async function checkLevels(
  codes: readonly CatalogItem[],
  { override, level }: ReturnType<typeof readFields>,
): Promise<LevelCheck<CatalogItem>> {
  const all = { codes, failures: [] };
  if (!override) return all;
  const checking = `Checking ${grouped(codes.length)} BL4 serial(s) for level override...`;
  setLine(els.bl4DeliveryStatus, checking, "warning");
  const {
    ok,
    message,
    results = [],
  } = await toolAnswer(zorv.serialDecodeCheck({ text: serialText(codes), level }));
  setLine(els.bl4DeliveryStatus, "Ready.");
  if (ok) return withoutStuckCodes(codes, results);
  // The game can change the level as well.
  appendActivity(`BL4 level override preflight unavailable: ${message}`);
  return all;
}

export async function sendBl4Serial({ dataset }: HTMLElement): Promise<void> {
  const mode = boostScopeOf(dataset.bl4SendMode ?? "");
  const answer = answerOf(mode);
  const items = chosenItems();
  if (!items.length) return answer.tell({ text: "Select a BL4 code before delivery.", kind: "warning" });
  if (!(await isGameThere())) return answer.tell(toldProblem(gameProblem));
  const { bl4TargetSelect } = els;
  if (mode === "selected") {
    const problem = () => choiceProblem(bl4TargetSelect);
    if (problem()) return answer.tell(toldProblem(problem));
    // Whoever is named elsewhere later, the next codes go to him as well.
    keepChoice(bl4TargetSelect);
  }
  const receiver = bl4TargetSelect.value;
  const destination =
    mode === "selected" ? labelOfTarget(receiver, partyState.players) : scopeLabel(mode).toLowerCase();

  const fields = readFields();
  const check = await checks.wait(checkLevels(items, fields));
  if (!check) return;
  const deliverable = check.codes.length;
  const skipped = items.length - deliverable;
  if (!deliverable) {
    appendActivity(`BL4 level override blocked: all ${skipped} selected serial(s) could not be decoded.`);
    const text = "Level override cannot be applied to any selected code. Nothing will be delivered.";
    return answer.tell({ text, kind: "bad", details: check.failures.join("; ") });
  }
  if (skipped) {
    appendActivity(`BL4 level override skipped ${skipped} serial(s); ${deliverable} still deliverable.`);
  }
  ask({ ...check, ...fields, mode, destination, receiver, skipped });
}

function ask(delivery: PendingDelivery): void {
  showQuestion(delivery);
  els.bl4InlineConfirm.scrollIntoView({ block: "nearest" });
  els.bl4InlineConfirmOk.focus({ preventScroll: true });
}

/** In the place of the buttons that have brought it up. Until the answer, the fields stay as it has read them. */
function showQuestion(delivery?: PendingDelivery): void {
  sendState.bl4PendingDelivery = delivery;
  els.bl4DeliveryFields.inert = delivery !== undefined;
  els.bl4SendButtonRow.hidden = delivery !== undefined;
  els.bl4InlineConfirm.hidden = delivery === undefined;
  if (delivery) {
    render(
      [
        questionsOf(delivery).map((text) => html`<p>${text}</p>`),
        delivery.failures.map((line) => html`<p class="quiet" data-i18n-skip>${line}</p>`),
      ],
      els.bl4InlineConfirmMessage,
    );
  }
}

function questionsOf({ codes, skipped, copies, destination }: PendingDelivery): string[] {
  const what = codes.length > 1 ? namesOf(codes) : `"${namesOf(codes)}"`;
  const told = [`Deliver ${what} to ${destination}?`];
  if (copies > 1) told.push(`Copies: ${copies} each → ${codes.length * copies} total serials.`);
  if (skipped) {
    told.push(`${skipped} selected code(s) will be skipped because their level could not be changed.`);
  }
  return told;
}

/** What the player does next is to look for other codes. */
function backToSearch(): void {
  showQuestion();
  bl4SearchInput.focus({ preventScroll: true });
}

export function cancelBl4InlineDelivery(): void {
  const { bl4PendingDelivery } = sendState;
  if (!bl4PendingDelivery) return;
  backToSearch();
  answerOf(bl4PendingDelivery.mode).tell({ text: "BL4 delivery cancelled.", kind: "warning" });
}

export async function confirmBl4InlineDelivery(): Promise<void> {
  const { bl4PendingDelivery: delivery } = sendState;
  if (!delivery) return;
  backToSearch();
  const { mode, codes, skipped, destination, receiver, copies } = delivery;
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
    answer: answerOf(mode),
    label: LABEL,
    route: mode === "selected" ? toPlayer(receiver, { anew: true }) : toGame,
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
