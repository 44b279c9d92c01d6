/** The Quick Menu as the page holds it: read from the game, changed there, and told to all who show it. */

import { onPress } from "../../../page/actions/action_buttons.ts";
import {
  type Answer,
  answerIn,
  answerTo,
  reviewAnswers,
  toldProblem,
} from "../../../page/actions/answers.ts";
import { gameProblem, isGameThere, outcomeOf, tellPutOff } from "../../../page/actions/command.ts";
import { takeTurn } from "../../../page/actions/turns.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction, type Payload } from "../../../page/game/bridge_action.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import {
  actionSucceeded,
  failedReply,
  loggedReply,
  messageIn,
  unwrapActionData,
} from "../../../page/game/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { tabState } from "../../../page/tabs.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { withoutPasswords } from "../../../shared/without_passwords.ts";
import { toggleOf } from "../../gameplay_toggles/page/index.ts";
import { labelOf, limitsOf, type Menu, type MenuLayout, type Slot, slotsOf, withClearNames } from "./menu.ts";

const READ_MS = 10_000;
const CHANGE_MS = 20_000;
/** A change that the game has put off is done by then. */
const READ_AGAIN_MS = 750;

const { quickMenuStatus } = elementGroup({ quickMenuStatus: "p" });

export const menuState = stateSlice({
  quickMenuSnapshot: null as Menu | null,
  /** The slot that is being edited; the game may show another page. */
  quickMenuPage: 0,
  quickMenuSelectedSlot: 0,
  /**
   * When the player last changed a field of that slot, or 0 where nothing waits to be saved. What comes from the game
   * must not undo that.
   */
  quickMenuEditedAt: 0,
});

const listeners = createListeners<"changed">();
export const onMenuChanged = (listener: () => void) => listeners.on("changed", listener);

/** For what no control there has brought about. */
export const aboutMenu = answerIn(quickMenuStatus);

export function onMenuClick(selector: string, run: (click: Answer) => unknown): void {
  onPress(selector, async (control) => {
    const click = answerTo(control);
    return (await isGameThere()) ? run(click) : click.tell(toldProblem(gameProblem));
  });
}

/**
 * For what changes the menu: until the game has told it, nobody knows what a slot holds. It does not wait for the game:
 * by then, the player may have chosen another slot.
 */
export const onSlotsClick = (selector: string, run: (click: Answer) => unknown): void =>
  onPress(selector, (control) => {
    const click = answerTo(control);
    return menuProblem() ? click.tell(toldProblem(menuProblem)) : run(click);
  });

/** Rises with each menu that is held, and with each game that goes: an answer to an earlier question knows less. */
let changes = 0;

/** No game has told its menu yet, or it has gone since; the next one may have another menu. */
let isOutdated = true;

/** Empty once the game has told it. */
const menuProblem = (): string =>
  gameProblem() || (isOutdated ? "Connect to the game and load the Quick Menu first." : "");

function hold(menu: Menu): void {
  changes++;
  const { quickMenuSnapshot: before, quickMenuPage, quickMenuSelectedSlot } = menuState;
  menuState.quickMenuSnapshot = menu;
  goTo(menu, before ? quickMenuPage : menu.layout.page, quickMenuSelectedSlot);
}

/** What the player has begun to change in another slot is given up. */
export function selectSlot(page: unknown, slot: unknown): void {
  menuState.quickMenuEditedAt = 0;
  if (menuState.quickMenuSnapshot) goTo(menuState.quickMenuSnapshot, page, slot);
}

/** A menu that has fewer pages or slots gives its last one. */
function goTo(menu: Menu, page: unknown, slot: unknown): void {
  const { maxPages, slotsPerPage } = limitsOf(menu);
  menuState.quickMenuPage = within(page, maxPages);
  menuState.quickMenuSelectedSlot = within(slot, slotsPerPage);
  listeners.tell("changed");
}

const within = (index: unknown, length: number): number =>
  Math.min(Math.max(Math.trunc(Number(index)) || 0, 0), length - 1);

/** How an exchange with the game went, in its own words or the page's. */
interface Outcome {
  ok: boolean;
  message: string;
}

/** One that fails leaves what is held. The same revision is drawn anew only if that is asked for. */
export async function readMenu(timeoutMs = READ_MS, isDrawnAnew = false): Promise<Outcome> {
  const before = changes;
  const reply: BridgeResult = await zorv
    .bridgeRequest({ method: "GET", path: "/quick_menu", timeoutMs })
    .catch((error) => failedReply(messageOf(error)));
  const menu = recordOf(reply.data);
  if (menu.ok !== true || !isRecord(menu.layout)) {
    const said = reply.status ? messageIn(reply) : outcomeOf(reply, "read_quick_menu").text;
    return { ok: false, message: said || "The game connection could not load the Quick Menu." };
  }
  if (before !== changes) return readMenu(timeoutMs, isDrawnAnew);
  if (isDrawnAnew || isOutdated || menu.revision !== menuState.quickMenuSnapshot?.revision) {
    hold(withClearNames(menu as unknown as Menu, (feature) => toggleOf(feature)?.label));
  }
  isOutdated = false;
  reviewAnswers();
  return { ok: true, message: "" };
}

/** Reads the menu, whatever its revision, and says how that went. */
export async function loadMenu(click = aboutMenu): Promise<void> {
  const { ok, message } = await readMenu(READ_MS, true);
  click.tell({ text: ok ? "The Quick Menu is as in the game." : message, kind: ok ? "ok" : "warning" });
}

/** Read in the turn of the change: what was changed before that is in the menu by then. */
type Change = () => Promise<Payload>;

/** The layout in the answer is no word for the player: the slots show it. */
async function sendChange(action: string, change: Change, click: Answer) {
  const onPutOff = () => tellPutOff(click);
  const result = await takeTurn(async () => bridgeAction(action, await change(), CHANGE_MS, onPutOff)).catch(
    (error) => ({ ok: false, message: messageOf(error) }),
  );
  const reply: ActionReply = recordOf(unwrapActionData(result));
  const { layout, ...told } = withoutPasswords(reply);
  const outcome = outcomeOf(result);
  click.tell(outcome);
  appendActivity(`${action}: ${loggedReply(told)}`);
  return { ok: actionSucceeded(result), message: outcome.text, reply };
}

export async function changeMenu(action: string, change: Change, click: Answer): Promise<Outcome> {
  const { reply, ...outcome } = await sendChange(action, change, click);
  if (outcome.ok && isRecord(reply.layout)) {
    const menu = menuState.quickMenuSnapshot;
    const revision = Number(reply.revision) || menu?.revision || 0;
    hold({ ...menu, layout: reply.layout as MenuLayout, revision });
  } else if (outcome.ok) {
    await new Promise((resolve) => setTimeout(resolve, READ_AGAIN_MS));
    await readMenu();
  }
  return outcome;
}

/**
 * Ends what the player had begun to change there in the editor, but not what he begins before the game has answered.
 * `look` comes right before the change goes out, and may keep it back.
 */
export async function changeSlots(
  action: string,
  change: Payload,
  click: Answer,
  look = async () => {},
): Promise<Outcome> {
  const { quickMenuEditedAt: edit } = menuState;
  // What was last pinned may be what is cleared now.
  aboutMenu.tell({ text: "" });
  click.tell({ text: "Sending to the game..." });
  const outcome = await changeMenu(action, () => look().then(() => change), click);
  const { quickMenuPage: page, quickMenuSelectedSlot: slot, quickMenuEditedAt: editNow } = menuState;
  const isSelected = change.page === page && (change.slot ?? slot) === slot;
  if (outcome.ok && isSelected && edit === editNow) selectSlot(page, slot);
  return outcome;
}

interface Assignment {
  page: number;
  slot: number;
  /** What the player has read there: nothing else is to be lost. */
  before: Slot | null | undefined;
  /** Empty for an empty slot. */
  action: string;
  customLabel?: string;
  payload?: Payload;
}

/** What the game has not answered yet. */
const underWay = new Set<Assignment>();

const contentOf = ({ action, customLabel = "", payload = {} }: Assignment): Slot => ({
  action,
  label_mode: customLabel ? "custom" : "basic",
  custom_label: customLabel,
  // A slot runs for as long as it is there: a password has no place in it.
  payload: withoutPasswords(payload),
});

/** What the next change finds on this page: those before it may still be on their way. */
export function slotsToCome(page: number): (Slot | null)[] {
  const { quickMenuSnapshot: menu } = menuState;
  const slots = menu ? slotsOf(menu, page) : [];
  for (const assignment of underWay) {
    if (assignment.page === page) slots[assignment.slot] = assignment.action ? contentOf(assignment) : null;
  }
  return slots;
}

export function assignSlot(assignment: Assignment, click: Answer): Promise<Outcome> {
  const { page, slot } = assignment;
  const { payload: command_payload, ...content } = contentOf(assignment);
  underWay.add(assignment);
  const change = { page, slot, ...content, command_payload };
  return changeSlots("quick_menu_assign_slot", change, click, () => refuseIfFilled(assignment)).finally(() =>
    underWay.delete(assignment),
  );
}

/** The player may have filled it in the game since. */
async function refuseIfFilled({ page, slot, before }: Assignment): Promise<void> {
  const { ok, message } = await readMenu();
  const menu = menuState.quickMenuSnapshot;
  if (!ok || !menu) throw new Error(message);
  const now = slotsOf(menu, page)[slot];
  const label = now && labelOf(menu, now);
  if (label && label !== (before && labelOf(menu, before))) {
    const text = `Slot ${slot + 1} of page ${page + 1} has ${label} now.`;
    throw new Error(`${text} Nothing was changed: look, then try again.`);
  }
}

/** The game's own name for a command, once it has told its names. */
export const commandName = (action: string): string | undefined =>
  menuState.quickMenuSnapshot?.catalog?.[action]?.basic;

export function outdateMenu(): void {
  changes++;
  isOutdated = true;
  // It stays there, also for whoever comes back to the page.
  setLine(quickMenuStatus, "Connect to the game to load the Quick Menu layout.");
}

/** Whoever looks at the menu sees what is changed in the game meanwhile. */
export async function followMenu(): Promise<void> {
  if (!bridgeState.bridgeOnline) return;
  if (isOutdated) await loadMenu();
  else if (tabState.activeTab === "quick-menu") await readMenu();
}
