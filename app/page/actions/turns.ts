/** The player's commands reach the game in the order of his clicks, however slow it is. */

import { noteCommands } from "../closing.ts";

let before: Promise<unknown> = Promise.resolve();
let waiting = 0;

/** Somebody has his turn after the one that is running. */
export const othersWait = (): boolean => waiting > 0;

/** Nothing else is sent until it has ended, or for `holdMs`. */
export async function takeTurn<Result>(run: () => Promise<Result>, holdMs?: number): Promise<Result> {
  const earlier = before;
  let letNextGo = () => {};
  before = new Promise<void>((resolve) => {
    letNextGo = resolve;
  });
  waiting++;
  noteCommands(earlier);
  await earlier;
  waiting--;
  if (holdMs) setTimeout(letNextGo, holdMs);
  try {
    return await run();
  } finally {
    letNextGo();
  }
}
