/**
 * The page and the phone each hold a whole record, and save it whole. An entry that is missing from what they save was
 * deleted there if they had it; if they did not, somebody else added it meanwhile, and it stays.
 *
 * An entry that somebody else deleted meanwhile is stored again: the caller may have changed it, and where the file was
 * lost, the caller's record is the last copy.
 */

import type { StoreReadResult, StoreWriteReply } from "../../shared/profile_stores.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { type StoreWritten, writeReply } from "./json_store.ts";

type CallerId = HostCallContext["sender"]["id"];

interface CopiedRecord<Data> {
  read(path: string): Promise<StoreReadResult<Data>>;
  write(path: string, payload: unknown): Promise<StoreWritten<Data>>;
  /** Runs the action in its turn among the writes of the file. */
  queue<Result>(path: string, action: () => Promise<Result>): Promise<Result>;
  /** What tells the entries apart. */
  keysOf(payload: unknown): unknown[];
  /** The payload, and the entries of `stored` whose key is new to its sender. */
  withNews(payload: unknown, stored: Data, isNews: (key: unknown) => boolean): unknown;
}

export function createCallersCopies<Data>({ read, write, queue, keysOf, withNews }: CopiedRecord<Data>) {
  const knownKeys = new Map<CallerId, Set<unknown>>();

  /** For every reply whose record the caller takes over as its own. */
  function rememberReceived(caller: CallerId, data: Data): void {
    knownKeys.set(caller, new Set(keysOf(data)));
  }

  async function writeWithNews(path: string, payload: unknown, known: Set<unknown>) {
    const { ok, data, message } = await read(path);
    if (!ok) throw new Error(message);
    const sent = new Set(keysOf(payload));
    const written = await write(
      path,
      withNews(payload, data, (key) => !known.has(key) && !sent.has(key)),
    );
    // The caller's next save may be waiting already. It knows these entries, and may have deleted one.
    for (const key of sent) known.add(key);
    return written;
  }

  return {
    rememberReceived,
    async load(caller: CallerId, path: string): Promise<StoreReadResult<Data>> {
      const reply = await read(path);
      // After a failure too: the caller then shows an empty record, and its next save must not delete what it lacks.
      rememberReceived(caller, reply.data);
      return reply;
    },
    save(caller: CallerId, path: string, payload: unknown): Promise<StoreWriteReply<Data>> {
      // Asked before the save waits for its turn: the reply to an earlier one came too late for this record.
      const known = knownKeys.get(caller);
      return writeReply(async () => {
        const written = await queue(path, () =>
          known ? writeWithNews(path, payload, known) : write(path, payload),
        );
        rememberReceived(caller, written.data);
        return written;
      });
    },
  };
}
