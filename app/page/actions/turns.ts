/** The player's commands reach the game in the order of his clicks, however slow it is. */

import { noteCommands } from "../closing.ts";

let before: Promise<unknown> = Promise.resolve();

/** Settles once everybody has had his turn. */
export async function allTurnsTaken(): Promise<void> {
  for (let last: unknown; last !== before; ) {
    last = before;
    await last;
  }
}

/** Nothing else is sent until it has ended, or for `holdMs`. */
export async function takeTurn<Result>(run: () => Promise<Result>, holdMs?: number): Promise<Result> {
  const earlier = before;
  let letNextGo = () => {};
  before = new Promise<void>((resolve) => {
    letNextGo = resolve;
  });
  noteCommands(earlier);
  await earlier;
  if (holdMs) setTimeout(letNextGo, holdMs);
  try {
    return await run();
  } finally {
    letNextGo();
  }
}
