/** What the player stops overtakes his earlier clicks: those that still wait must not start it again afterwards. */

import { type Route, toGame, toGameAtOnce } from "./command.ts";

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
  const toBegin: Route = (command) => toGame({ ...command, withdrawn: watch() });
  /** For the one that stops it in the game. */
  const toStop: Route = (command) => {
    stop();
    return toGameAtOnce(command);
  };
  return { stop, watch, toBegin, toStop };
}
