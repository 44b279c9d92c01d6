import { once } from "node:events";
import type { Worker } from "node:worker_threads";
import { startThread } from "../../../host/thread_job.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import type { CardRecord } from "../shared/card_record.ts";
import type { ResolverLoadStats } from "../shared/serial_cards.ts";

export interface ResolvedCards {
  /** One for each text. */
  cards: CardRecord[];
  stats: ResolverLoadStats;
}

/** Works out the cards of items from their texts. */
export type ResolveCards = (texts: readonly string[]) => Promise<ResolvedCards>;

/**
 * The game's data is large. While it is read, and while hundreds of items are worked out, the host has to answer, so
 * that happens in a thread of its own. It starts with the first item and stays.
 */
export function createCardResolver(script: string, sourceRoot: string): ResolveCards {
  let thread: Worker | undefined;
  const inTurn = createJobQueue(1);

  function start(): Worker {
    const started = startThread(script, sourceRoot);
    // Whatever went wrong has ended it; the next question starts another one.
    started.once("error", () => {
      thread = undefined;
    });
    return started;
  }

  async function ask(texts: readonly string[]): Promise<ResolvedCards> {
    thread ??= start();
    const asked = thread;
    // Only a question keeps the process running.
    asked.ref();
    asked.postMessage(texts);
    try {
      const [answer] = await once(asked, "message");
      return answer;
    } finally {
      asked.unref();
    }
  }

  return (texts) => inTurn(() => ask(texts));
}
