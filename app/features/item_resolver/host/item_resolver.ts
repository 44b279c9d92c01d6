import { once } from "node:events";
import type { Worker } from "node:worker_threads";
import { startThread } from "../../../host/thread_job.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import type { CardRecord } from "../shared/card_record.ts";
import type { ItemData } from "../shared/item_kinds.ts";
import type { ResolverLoadStats } from "../shared/serial_cards.ts";

export interface ResolvedCards {
  /** One for each text. */
  cards: CardRecord[];
  stats: ResolverLoadStats;
}

export interface ItemResolver {
  /** Works out the cards of items from their texts. */
  resolveCards(texts: readonly string[]): Promise<ResolvedCards>;
  /** All kinds of items, or the parts of one. */
  itemData(kind: number): Promise<ItemData>;
}

export type ResolverQuestion = { texts: readonly string[] } | { kind: number };

/**
 * The game's data is large. While it is read, and while hundreds of items are worked out, the host has to answer, so
 * that happens in a thread of its own. It starts with the first question and stays.
 */
export function createItemResolver(script: string, sourceRoot: string): ItemResolver {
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

  const ask = <Answer>(question: ResolverQuestion): Promise<Answer> =>
    inTurn(async () => {
      thread ??= start();
      const asked = thread;
      // Only a question keeps the process running.
      asked.ref();
      asked.postMessage(question);
      try {
        const [answer] = await once(asked, "message");
        return answer;
      } finally {
        asked.unref();
      }
    });

  return { resolveCards: (texts) => ask({ texts }), itemData: (kind) => ask({ kind }) };
}
