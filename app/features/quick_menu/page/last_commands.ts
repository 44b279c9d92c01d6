/** The last command and the last drop, as the game remembers them: to pin, and to do again. */

import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import type { Answer } from "../../../page/actions/answers.ts";
import { type ChosenRoute, outcomeOf, sentWith, toGame } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { type Kind, setLine, textElement } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeStatus, readStatusAfterLag } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import { withoutPasswords } from "../../../shared/without_passwords.ts";
import { partyState, playerLabel, toNamedPlayerIfAny } from "../../party/page/index.ts";
import { describeCommand, describeValues } from "./command_words.ts";
import { assignSlot, menuState, onMenuClick, onSlotsClick, outdateMenu, slotsToCome } from "./held_menu.ts";
import { LONGEST_LABEL, type RecordedCommand } from "./menu.ts";

const REPEAT_MS = 30_000;
const LOCK_MS = 15_000;

const { quickMenuLastCommand, quickMenuLastDrop, quickMenuLockStatus } = elementGroup({
  quickMenuLastCommand: "p",
  quickMenuLastDrop: "p",
  quickMenuLockStatus: "p",
});

/** Keeps drops with one player. */
interface DropLock {
  enabled?: boolean;
  name?: string;
  index?: number;
}

const lastState = stateSlice({
  quickMenuLastCommand: null as RecordedCommand | null,
  quickMenuDropLock: {} as DropLock,
});

export const lastCommands: StatusView = {
  name: "lastCommands",
  clear: outdateMenu,
  part: ({ last_command, last_drop, drop_player_lock, players }) => [
    last_command,
    last_drop,
    drop_player_lock,
    players,
  ],
  show(status) {
    // The game repeats what was sent to it, a password too.
    const command = withoutPasswords(recordOf(status.last_command as RecordedCommand));
    const drop = withoutPasswords(recordOf(status.last_drop as RecordedCommand));
    const lock: DropLock = recordOf(status.drop_player_lock);
    Object.assign(lastState, { quickMenuLastCommand: command, quickMenuDropLock: lock });

    const last = describeCommand(command, "none yet — run an ZORV action first.");
    tellCommand(quickMenuLastCommand, `Last command: ${last}`, command, command.action ? "ok" : "");
    tellCommand(quickMenuLastDrop, `Last drop: ${describeCommand(drop, "none yet.")}`, drop);
    setLine(quickMenuLockStatus, `Lock Player: ${describeLock(lock)}`);
  },
};

/** Its line ends where its button begins, and so does that of its values: the pointer brings a longer one whole. */
function tellCommand(line: HTMLElement, text: string, command: RecordedCommand, kind: Kind = ""): void {
  setLine(line, text, kind);
  // Without a command, it says what to do first.
  line.classList.toggle("cut", Boolean(command.action));
  line.title = text;
  const values = textElement("span", describeValues(command), true);
  values.title = values.textContent;
  if (values.title) line.append(values);
}

function describeLock({ enabled, name, index }: DropLock): string {
  if (!enabled) return "off";
  const isSomebody = name || numberOf(index) !== undefined;
  // Without a name, whoever stands there is meant.
  const player = !name && partyState.players.find((player) => player.index === index);
  return isSomebody ? `ON → ${playerLabel(player || { name, index }, partyState)}` : "ON";
}

async function pinLastCommand(click: Answer): Promise<void> {
  const tell = (text: string, kind: Kind) => click.tell({ text, kind });
  // The player may look at another slot before the game has answered.
  const { quickMenuPage: page, quickMenuSelectedSlot: slot } = menuState;
  await bridgeStatus({ quiet: true });
  const { action, label, payload = {} } = recordOf(lastState.quickMenuLastCommand);
  if (!action) return tell("No last command to pin. Run an ZORV action first.", "warning");
  const { quickMenuSnapshot: menu } = menuState;
  const command = menu?.catalog?.[action];
  if (menu?.catalog && !command?.assignable) {
    return tell(`${action} is not assignable to Quick Menu.`, "warning");
  }
  const basic = command?.basic || action;
  const name = label || basic;
  const place = `page ${page + 1}, slot ${slot + 1}`;
  const customLabel = name === basic || name === action ? "" : name.slice(0, LONGEST_LABEL);
  const assignment = { page, slot, before: slotsToCome(page)[slot], action, customLabel, payload };
  const { ok } = await assignSlot(assignment, click);
  if (!ok) return;
  tell(`Pinned ${name} to ${place}.`, "ok");
  appendActivity(`Quick Menu: pinned last command ${action}.`);
}

async function send(button: HTMLElement, action: string, waitMs: number, route: ChosenRoute): Promise<void> {
  const { selectedTarget: target_player } = partyState;
  await pressCommand(button, {
    action,
    payload: () => (target_player ? { target_player } : {}),
    waitMs,
    route,
  });
  await bridgeStatus({ quiet: true });
  readStatusAfterLag();
}

const repeatLastDrop = (button: HTMLElement) =>
  send(button, "repeat_last_drop", REPEAT_MS, toNamedPlayerIfAny);

/**
 * The lock may have been switched in the game since the last status. Whoever clicks again before the game has answered
 * wants the same, not the opposite. To switch it off needs nobody, also where the game has not confirmed who is named.
 */
const toDropLock: ChosenRoute = {
  atClick() {
    if (lastState.quickMenuDropLock.enabled) {
      return (command) => toGame({ ...command, payload: { enabled: false, ...sentWith(command) } });
    }
    const route = toNamedPlayerIfAny.atClick();
    const enabled = bridgeStatus({ quiet: true }).then(() => !lastState.quickMenuDropLock.enabled);
    return (command) =>
      route({ ...command, payload: async () => ({ enabled: await enabled, ...sentWith(command) }) });
  },
};

const toggleDropLock = (button: HTMLElement) => send(button, "set_drop_player_lock", LOCK_MS, toDropLock);

async function refreshCommands(click: Answer): Promise<void> {
  const result = await bridgeStatus({ quiet: true });
  if (!result.data?.ok) click.tell({ ...outcomeOf(result, "read_status"), kind: "warning" });
}

export function wireLastCommands(): void {
  onSlotsClick("#quickMenuPinLastBtn", pinLastCommand);
  onPress("#quickMenuRepeatDropBtn", repeatLastDrop);
  onPress("#quickMenuLockToggleBtn", toggleDropLock);
  onMenuClick("#quickMenuRefreshPinBtn", refreshCommands);
}
