/** Who speaks to the game when. */

import { setTimeout as sleep } from "node:timers/promises";

/** A caller has his answer while the game may still be at work for him. */
export interface Turn<Answer> {
  answer: Answer | Promise<Answer>;
  /** Settles once the others may go on. */
  over: Promise<unknown>;
}

type Run<Answer> = () => Promise<Turn<Answer>>;

const settled = (promise: Promise<unknown>): Promise<unknown> => promise.catch(() => {});

const endOf = (turn: Promise<Turn<unknown>>): Promise<unknown> => settled(turn.then(({ over }) => over));

/** Gives nothing: each turn waits for those before it, and would hand on all their answers for as long as the host runs. */
async function both(one: Promise<unknown>, other: Promise<unknown>): Promise<void> {
  await Promise.all([one, other]);
}

/** Some go together, others alone, in the order in which they come. */
export function createTurns() {
  let alone: Promise<unknown> = Promise.resolve();
  let all: Promise<unknown> = Promise.resolve();

  return {
    async together<Answer>(run: Run<Answer>): Promise<Answer> {
      const turn = alone.then(run);
      all = both(all, endOf(turn));
      return (await turn).answer;
    },

    /** Whose turn does not come in time has none, and `run` is never called. */
    async alone<Answer>(run: Run<Answer>, patienceMs: number, tooLate: Answer): Promise<Answer> {
      const itsTurn = all.then(() => true);
      const turn = Promise.race([itsTurn, sleep(patienceMs, false, { ref: false })]).then((isInTime) =>
        isInTime ? run() : { answer: tooLate, over: Promise.resolve() },
      );
      // The one before may still be at it when this one gives up.
      alone = both(alone, endOf(turn));
      all = both(all, alone);
      return (await turn).answer;
    },
  };
}
