import { onClick, once } from "../controls/clicks.ts";
import type { Payload } from "../game/bridge_action.ts";
import { keepRoomForAnswers } from "./answer_place.ts";
import { answerTo } from "./answers.ts";
import {
  type ActionResult,
  type ChosenRoute,
  type Command,
  type Route,
  refuse,
  runCommand,
  sentWith,
  toGame,
} from "./command.ts";
import { askPlayer, type Question } from "./dialogs.ts";
import { flipOnce } from "./flips.ts";
import { offerPin, type Pin } from "./pins.ts";

/** What a control sends when it is pressed. */
export interface PressedCommand extends Omit<Command, "answer" | "payload"> {
  /** Reads the fields at the moment of the click. */
  payload?: () => Payload;
  /** Whom it reaches; without one, the game as a whole. */
  route?: Route | ChosenRoute;
  /** Why it can't be sent now; empty when it can. */
  problem?: () => string;
  /** For what can't be taken back, or needs an answer first. It speaks of the payload: the fields may change. */
  question?: (payload: Payload) => Question | undefined;
}

/** The same row serves the click, the pins of the in-game Quick Menu, and tests. */
export interface ActionButton extends PressedCommand {
  /** Finds the control; the same command may stand in several places. */
  button: string;
  /** A double click means it once. */
  once?: true;
  /** The player may put it into the in-game Quick Menu, with its payload of that moment; a function names the slot. */
  pin?: true | NonNullable<Pin["slotLabel"]>;
}

/** Without a control, the page itself sends it, and tells of it elsewhere. */
export async function pressCommand(control: Element | null, row: PressedCommand): Promise<ActionResult> {
  const { route: chosen = toGame, problem, question, payload, ...rest } = row;
  const route = flipOnce("atClick" in chosen ? chosen.atClick() : chosen);
  const pressed: Command = {
    ...rest,
    answer: control ? answerTo(control) : { tell() {} },
    payload: payload?.() ?? {},
  };
  // What he changes while the game is silent is for his next click.
  const wrong = problem?.();
  return runCommand(pressed, async (command) => {
    if (wrong) return refuse(command, problem?.() === wrong ? problem : wrong);
    const asked = question?.(sentWith(command));
    if (!asked) return route(command);
    const answer = await askPlayer(asked);
    return answer
      ? route({ ...command, payload: { ...sentWith(command), ...answer } })
      : refuse(command, "Cancelled.");
  });
}

/** What finds them all; a story presses each. */
export const commandButtons: string[] = [];

/** For a whole family of buttons that command the game. */
export function onPress(selector: string, run: Parameters<typeof onClick>[1]): void {
  commandButtons.push(selector);
  keepRoomForAnswers(selector);
  onClick(selector, run);
}

export function wireActionButtons(buttons: readonly ActionButton[]): void {
  for (const { button, once: isOnce, pin, ...row } of buttons) {
    const press = (control: Element) => pressCommand(control, row);
    onPress(button, isOnce ? once(press) : press);
    if (!pin) continue;
    const { action, payload } = row;
    const slotLabel = pin !== true && pin;
    offerPin(button, { action, ...(payload && { payload }), ...(slotLabel && { slotLabel }) });
  }
}
