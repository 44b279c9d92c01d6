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

/** Some go together, others alone, in the order in which they come. */
export function createTurns() {
  let alone: Promise<unknown> = Promise.resolve();
  let all: Promise<unknown> = Promise.resolve();

  return {
    async together<Answer>(run: Run<Answer>): Promise<Answer> {
      const turn = alone.then(run);
      all = Promise.all([all, endOf(turn)]);
      return (await turn).answer;
    },

    /** Whose turn does not come in time has none, and `run` is never called. */
    async alone<Answer>(run: Run<Answer>, patienceMs: number, tooLate: Answer): Promise<Answer> {
      const itsTurn = all.then(() => true);
      const turn = Promise.race([itsTurn, sleep(patienceMs, false, { ref: false })]).then((isInTime) =>
        isInTime ? run() : { answer: tooLate, over: Promise.resolve() },
      );
      // The one before may still be at it when this one gives up.
      alone = Promise.all([alone, endOf(turn)]);
      all = Promise.all([all, alone]);
      return (await turn).answer;
    },
  };
}
