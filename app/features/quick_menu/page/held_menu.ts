/** The Quick Menu as the page holds it: read from the game, changed there, and told to all who show it. */

import { bridgeAction, type Payload } from "../../../page/bridge_action.ts";
import { bridgeState } from "../../../page/bridge_state.ts";
import { elementGroup } from "../../../page/elements.ts";
import { type Kind, setLine, setOutput } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../../../page/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { tabState } from "../../../page/tabs.ts";
import type { ActionReply } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { withoutPasswords } from "../../../shared/without_passwords.ts";
import { toggleOf } from "../../gameplay_toggles/page/index.ts";
import { limitsOf, type Menu, type MenuLayout, withClearNames } from "./menu.ts";

const READ_MS = 10_000;
const CHANGE_MS = 20_000;
/** A change that the game has put off is done by then. */
const READ_AGAIN_MS = 750;

const { quickMenuStatus, quickMenuEditorOutput } = elementGroup({
  quickMenuStatus: "p",
  quickMenuEditorOutput: "pre",
});

export const menuState = stateSlice({
  quickMenuSnapshot: null as Menu | null,
  /** The slot that is being edited; the game may show another page. */
  quickMenuPage: 0,
  quickMenuSelectedSlot: 0,
  /** The last thing that the player did in the fields of that slot: until he has saved, they are his. */
  quickMenuEdit: null as Event | null,
});

const listeners = createListeners<"changed">();
export const onMenuChanged = (listener: () => void) => listeners.on("changed", listener);

export const tellMenu = (message: string, kind: Kind = ""): void => setLine(quickMenuStatus, message, kind);

/** Rises with each menu that is held, and when the game goes: an answer to an earlier question knows less. */
let changes = 0;

/** No game has told its menu yet, or it has gone since; the next one may have another menu. */
let isOutdated = true;

function hold(menu: Menu): void {
  changes++;
  const isFirst = !menuState.quickMenuSnapshot;
  menuState.quickMenuSnapshot = menu;
  showSlot(isFirst ? menu.layout.page : menuState.quickMenuPage, menuState.quickMenuSelectedSlot);
}

/** What the menu doesn't have gives its nearest page or slot. */
function showSlot(page: unknown, slot: unknown): void {
  const menu = menuState.quickMenuSnapshot;
  if (!menu) return;
  const { maxPages, slotsPerPage } = limitsOf(menu);
  menuState.quickMenuPage = within(page, maxPages);
  menuState.quickMenuSelectedSlot = within(slot, slotsPerPage);
  listeners.tell("changed");
}

/** Shows a slot as it is in the game. What the player has begun in the fields and not saved ends. */
export function selectSlot(page: unknown, slot: unknown): void {
  menuState.quickMenuEdit = null;
  showSlot(page, slot);
}

const within = (index: unknown, length: number): number =>
  Math.min(Math.max(Math.trunc(Number(index)) || 0, 0), length - 1);

/** How an exchange with the game went, in its own words or the page's. */
interface Outcome {
  ok: boolean;
  message: string;
}

/** One that fails leaves what is held. */
export async function readMenu(): Promise<Outcome> {
  const before = changes;
  const reply = await zorv
    .bridgeRequest({ method: "GET", path: "/quick_menu", timeoutMs: READ_MS })
    .catch((error): { data: unknown } => ({ data: { message: messageOf(error) } }));
  if (before !== changes) return readMenu();
  const menu = recordOf(reply.data);
  if (menu.ok !== true || !isRecord(menu.layout)) {
    const message = textOf(menu.message) || "The game connection could not load the Quick Menu.";
    return { ok: false, message };
  }
  const { revision } = menuState.quickMenuSnapshot ?? {};
  if (isOutdated || menu.revision !== revision) {
    hold(withClearNames(menu as unknown as Menu, (feature) => toggleOf(feature)?.label));
  }
  isOutdated = false;
  return { ok: true, message: "" };
}

/** Reads the menu, and says how that went. */
export async function loadMenu(): Promise<void> {
  const { ok, message } = await readMenu();
  const { revision = 0 } = menuState.quickMenuSnapshot ?? {};
  tellMenu(ok ? `Loaded Quick Menu revision ${revision}.` : message, ok ? "ok" : "warning");
}

/** Sends a command and shows the answer, but for the layout in it: the slots show that. */
export async function sendFromMenu(action: string, payload: Payload, waitMs: number) {
  let reply: ActionReply;
  try {
    reply = recordOf(unwrapActionData(await bridgeAction(action, payload, waitMs)));
  } catch (error) {
    reply = { ok: false, message: messageOf(error) };
  }
  const { layout, ...told } = withoutPasswords(reply);
  const outcome: Outcome = { ok: actionSucceeded(reply), message: resultMessage(told) };
  setOutput(quickMenuEditorOutput, told);
  tellMenu(outcome.message, outcome.ok ? "ok" : "warning");
  return { ...outcome, reply };
}

export async function changeMenu(action: string, payload: Payload): Promise<Outcome> {
  const { reply, ...outcome } = await sendFromMenu(action, payload, CHANGE_MS);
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

/** Changes the slot that is being edited. That ends the edit, unless the player has gone on with it meanwhile. */
export async function changeSelected(action: string, payload: Payload): Promise<Outcome> {
  const edit = menuState.quickMenuEdit;
  const outcome = await changeMenu(action, payload);
  if (outcome.ok && edit === menuState.quickMenuEdit) {
    selectSlot(menuState.quickMenuPage, menuState.quickMenuSelectedSlot);
  }
  return outcome;
}

export interface Assignment {
  page: number;
  slot: number;
  /** Empty for an empty slot. */
  action: string;
  customLabel?: string;
  payload?: Payload;
}

export const assignSlot = ({ customLabel = "", payload = {}, ...place }: Assignment): Promise<Outcome> =>
  changeSelected("quick_menu_assign_slot", {
    ...place,
    label_mode: customLabel ? "custom" : "basic",
    custom_label: customLabel,
    // A slot runs for as long as it is there: a password has no place in it.
    command_payload: withoutPasswords(payload),
  });

/** The game's own name for a command, once it has told its names. */
export const commandName = (action: string): string | undefined =>
  menuState.quickMenuSnapshot?.catalog?.[action]?.basic;

export function outdateMenu(): void {
  changes++;
  isOutdated = true;
  tellMenu("Connect to the game to load the Quick Menu layout.", "warning");
}

/** Whoever looks at the menu sees what is changed in the game meanwhile. */
export async function followMenu(): Promise<void> {
  if (!bridgeState.bridgeOnline) return;
  if (isOutdated) await loadMenu();
  else if (tabState.activeTab === "quick-menu") await readMenu();
}
