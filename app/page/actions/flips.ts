import { reviewAnswers } from "./answers.ts";
import { type Route, refuse, sentWith } from "./command.ts";

/** By its name, a command that flips what the game has. */
const isFlip = (action: string): boolean => action.includes("toggle");

const underWay = new Set<string>();

/**
 * Whoever clicks the same again before the game has flipped it does not want it back. `whose` is for commands that say
 * neither by their names that they flip, nor in their payload for whom.
 */
export const flipOnce =
  (route: Route, whose?: string): Route =>
  async (command) => {
    if (whose === undefined && !isFlip(command.action)) return route(command);
    const flip = JSON.stringify([command.action, sentWith(command), whose]);
    if (underWay.has(flip)) {
      return refuse(command, () => (underWay.has(flip) ? "The game has not switched it yet." : ""));
    }
    underWay.add(flip);
    return route(command).finally(() => {
      underWay.delete(flip);
      reviewAnswers();
    });
  };
