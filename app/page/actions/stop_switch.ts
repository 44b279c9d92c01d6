/** What the player stops overtakes his earlier clicks: those that still wait must not start it again afterwards. */

import { type ChosenRoute, toGame, toGameAtOnce } from "./command.ts";

const STOPPED = "Not sent: you have stopped it.";

export function stopSwitch() {
  let stops = 0;
  const stop = (): void => {
    stops++;
  };
  /** For a click of this moment: says once it has been stopped. */
  const watch = (): (() => string) => {
    const before = stops;
    return () => (stops === before ? "" : STOPPED);
  };
  /** For the commands that begin it. */
  const toBegin: ChosenRoute = {
    atClick() {
      const withdrawn = watch();
      return (command) => toGame({ ...command, withdrawn });
    },
  };
  /** For the one that stops it in the game. While the game is silent, it stops what still waits all the same. */
  const toStop: ChosenRoute = {
    atClick() {
      stop();
      return toGameAtOnce;
    },
  };
  return { stop, watch, toBegin, toStop };
}
