/** Sends codes to players, once the player has read here what goes to whom. */

import { type Answer, answerTo, type Told, toldProblem } from "../../../page/actions/answers.ts";
import { gameProblem, isGameThere } from "../../../page/actions/command.ts";
import { askPlayer } from "../../../page/actions/dialogs.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { grouped, setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import {
  deliver,
  pinnedDelivery,
  readDeliveryFields,
  serialActionByMode,
} from "../../delivery/page/index.ts";
import { boostScopeOf, choiceProblem, receiverOf, type Scope } from "../../party/page/index.ts";
import { openPinDialog } from "../../quick_menu/page/index.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { bl4SearchInput, catalogState } from "./catalog_state.ts";
import { chosenItems, serialText } from "./chosen_codes.ts";
import { type PendingDelivery, questionBefore } from "./delivery_question.ts";
import type { CatalogItem } from "./known_items.ts";
import { type LevelCheck, withoutStuckCodes } from "./level_check.ts";

const els = elementGroup({
  bl4SendTo: "select",
  bl4TargetSelect: "select",
  bl4OverrideLevel: "select",
  bl4DeliveryLevel: "input",
  bl4SerialCopies: "input",
  bl4DeliveryStatus: "p",
  bl4Output: "pre",
});
export const { bl4DeliveryStatus, bl4Output } = els;

const LABEL = "BL4 Codes";

const readFields = () =>
  readDeliveryFields({
    override: els.bl4OverrideLevel,
    level: els.bl4DeliveryLevel,
    copies: els.bl4SerialCopies,
  });

const chosenMode = (): Scope => boostScopeOf(els.bl4SendTo.value);

async function checkLevels({ items, override, level, answer }: PendingDelivery) {
  const all: LevelCheck<CatalogItem> = { codes: items, failures: [] };
  if (!override) return all;
  const checking = `Checking ${grouped(items.length)} BL4 serial(s) for level override...`;
  answer.tell({ text: checking, kind: "warning", isOpen: true });
  const request = zorv.serialDecodeCheck({ text: serialText(items), level });
  const { ok, message, results = [] } = await toolAnswer(request);
  if (!ok) {
    // The game can change the level as well.
    const text = "Local level-override check is unavailable; trying bridge delivery.";
    answer.tell({ text, kind: "warning", isOpen: true });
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

/** From the click to the player's word, what he has chosen is there once: a double click asks once. */
const asked = new Set<string>();
/** One question after the other. */
const inTurn = createJobQueue(1);

export const sendToChosen = (button: HTMLElement) => sendCodes(chosenMode(), answerTo(button));

/** Answered where the delivery is, as whatever is sent from here. */
export const spawnIn = () => sendCodes("local", answerTo(els.bl4DeliveryStatus));

async function sendCodes(mode: Scope, answer: Answer): Promise<void> {
  const items = chosenItems();
  const problem = () =>
    chosenItems().length ? choiceProblem(mode, els.bl4TargetSelect) : "Choose an item first.";
  if (problem()) return answer.tell(toldProblem(problem));
  const fields = readFields();
  const choice = [mode, els.bl4TargetSelect.value, serialText(items), ...Object.values(fields)].join("\n");
  if (asked.has(choice)) return;
  asked.add(choice);
  const { bl4SelectedIds: chosen } = catalogState;
  const clicked = { mode, answer, items, chosen, ...fields, ...receiverOf(mode, els.bl4TargetSelect) };
  const delivery = await confirmedDelivery(clicked).finally(() => asked.delete(choice));
  if (delivery) await send(delivery);
}

/** Nothing when the player does not want it, or was told why it can't be. */
async function confirmedDelivery(
  clicked: Omit<PendingDelivery, keyof LevelCheck<CatalogItem>>,
): Promise<PendingDelivery | undefined> {
  const { answer, items } = clicked;
  const stop = (told: Told): undefined => void answer.tell(told);
  // To look for it may take seconds.
  if (gameProblem()) answer.tell({ text: "Sending...", kind: "warning", isOpen: true });
  if (!(await isGameThere())) return stop(toldProblem(gameProblem));

  const delivery: PendingDelivery = { ...clicked, codes: items, failures: [] };
  Object.assign(delivery, await checkLevels(delivery));
  if (!delivery.codes.length) {
    const text = "Level override cannot be applied to any selected code. Nothing will be delivered.";
    return stop({ text, kind: "bad", details: delivery.failures.join("; ") });
  }
  const isMeant = await inTurn(() => askPlayer(questionBefore(delivery)));
  // What the player does next is to look for other codes. A finger would make the screen's keyboard come up over the answer.
  if (!document.body.matches(".by-finger")) bl4SearchInput.focus({ preventScroll: true });
  return isMeant ? delivery : stop({ text: "BL4 delivery cancelled.", kind: "warning" });
}

async function send(delivery: PendingDelivery): Promise<void> {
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
  const left = skipped ? `; skipped ${skipped}` : "";
  appendActivity(`BL4 delivery: sending ${codes.length} code(s) × ${copies} via ${mode}${left}.`);
  await deliver({
    ...delivery,
    text: serialText(codes),
    names: codes.map(({ name }) => name),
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
  const action = serialActionByMode(chosenMode());
  await openPinDialog(
    action,
    pinnedDelivery({ ...readFields(), text: serialText(items), label: LABEL }),
    label,
  );
}
