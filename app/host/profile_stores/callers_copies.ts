/**
 * The page and the phone each hold a copy of a file's record, and save it whole. An entry that is missing from what they
 * save was deleted there if their copy had it; if it had not, somebody else added it meanwhile, and it stays.
 *
 * An entry that somebody else deleted meanwhile is stored again: the caller may have changed it, and where the file was
 * lost, the caller's copy is the last one.
 */

import type { HostCallContext } from "../operation_registry.ts";

/** Whether a caller's copy has the entry with this key. */
type Knows = (key: unknown) => boolean;

/** A caller's copy as it was when we last heard of it. */
interface Copy {
  knows: Knows;
}

export function createCallersCopies<Data>(keysOf: (data: Data) => unknown[]) {
  /** Each caller's newest request makes one of its own. */
  const copies = new Map<HostCallContext["sender"]["id"], Copy>();

  const copyOf = (data: Data): Knows => {
    const keys = new Set(keysOf(data));
    return (key) => keys.has(key);
  };

  /** The caller takes over the record of the reply. What it has sent before that is of its older copy. */
  async function takenOver<Reply extends { data: Data }>(
    { sender }: HostCallContext,
    meanwhile: Knows,
    request: () => Promise<Reply>,
  ): Promise<Reply> {
    const own: Copy = { knows: meanwhile };
    copies.set(sender.id, own);
    const reply = await request();
    const told = copyOf(reply.data);
    const newest = copies.get(sender.id) ?? own;
    const { knows } = newest;
    // Other requests may still wait; the next one knows of this reply as well.
    newest.knows = newest === own ? told : (key) => knows(key) || told(key);
    return reply;
  }

  return {
    /** For every request but a save whose reply brings the caller the whole record. */
    answer<Reply extends { data: Data }>(
      context: HostCallContext,
      request: () => Promise<Reply>,
    ): Promise<Reply> {
      const before = copies.get(context.sender.id)?.knows;
      return takenOver(context, before ?? (() => false), request);
    },

    /** Gives `write` what tells the news from the entries that the caller has deleted. */
    save<Reply extends { data: Data }>(
      context: HostCallContext,
      sent: Data,
      write: (isNews: Knows) => Promise<Reply>,
    ): Promise<Reply> {
      // Whoever never loaded the record means to replace it. But a phone may have loaded it before we were started anew.
      const knewBefore = copies.get(context.sender.id)?.knows ?? (() => !context.mobile);
      const has = copyOf(sent);
      let isWritten = false;
      // Its next save may come before the reply: it then starts from this copy, and deletes again what this one could not.
      const knows: Knows = (key) => has(key) || (!isWritten && knewBefore(key));
      return takenOver(context, knows, async () => {
        const reply = await write((key) => !knows(key));
        isWritten = true;
        return reply;
      });
    },
  };
}
