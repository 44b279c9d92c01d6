/**
 * The page and the phone each hold a copy of a file's record, and save it whole. What a caller has left as it was told
 * counts as stored: whoever has changed or deleted it meanwhile keeps his way. An entry that is missing from what a
 * caller saves was deleted there if its copy had it; if it had not, somebody else added it meanwhile, and it stays.
 */

import type { HostCallContext } from "../operation_registry.ts";

type Caller = HostCallContext["sender"]["id"];

/** Whether a caller's copy has the entry with this key; with a form, whether the caller has it just so from us. */
type Knows = (key: string, form?: string) => boolean;

/** A caller's copy as it was when we last heard of it. */
interface Copy {
  knows: Knows;
}

/** What a save is to make of the entries. */
export interface Merge {
  /** Of a stored entry that was not sent: its sender has never heard of it. */
  isNews(key: string): boolean;
  /** Of an entry that was sent: its sender has not changed it. */
  isUntouched(key: string): boolean;
  /** Of a stored entry that was sent as well: somebody else has changed it since its sender heard of it. */
  isNewer(key: string, stored: unknown): boolean;
  /** Tells that it was done: what its caller saves next may be merged before the file is written. */
  done(): void;
}

/** Where the file was lost, a caller's copy is the last one. */
export const REPLACING: Merge = {
  isNews: () => false,
  isUntouched: () => false,
  isNewer: () => false,
  done() {},
};

export function createCallersCopies<Data>(
  entriesOf: (data: Data) => (readonly [key: string, entry: unknown])[],
) {
  /** Each caller's newest request makes one of its own. */
  const copies = new Map<Caller, Copy>();
  /** Whoever has had the record from us. The copy of anybody else may be from before our start. */
  const readers = new Set<Caller>();

  const knownTo = ({ sender }: HostCallContext): Knows => copies.get(sender.id)?.knows ?? (() => false);

  const formsOf = (data: Data) =>
    new Map(entriesOf(data).map(([key, entry]) => [key, JSON.stringify(entry)]));

  const copyOf = (forms: ReadonlyMap<string, string>): Knows => {
    return (key, form) => (form === undefined ? forms.has(key) : forms.get(key) === form);
  };

  /** The caller takes over the record of the reply. What it has sent before that is of its older copy. */
  async function takenOver<Reply extends { ok: boolean; data: Data }>(
    { sender }: HostCallContext,
    meanwhile: Knows,
    request: () => Promise<Reply>,
  ): Promise<Reply> {
    const own: Copy = { knows: meanwhile };
    copies.set(sender.id, own);
    const reply = await request();
    if (reply.ok) readers.add(sender.id);
    const told = copyOf(formsOf(reply.data));
    const newest = copies.get(sender.id) ?? own;
    const { knows } = newest;
    // Other requests may still wait; the next one knows of this reply as well.
    newest.knows = newest === own ? told : (key, form) => knows(key, form) || told(key, form);
    return reply;
  }

  return {
    /** Tells what the caller has just so from us, as of now: what it sends later may be of a newer copy. */
    toldTo(context: HostCallContext): (key: string, entry: unknown) => boolean {
      const knows = knownTo(context);
      return (key, entry) => knows(key, JSON.stringify(entry));
    },

    hasRead: ({ sender }: HostCallContext): boolean => readers.has(sender.id),

    /** For every request but a save whose reply brings the caller the whole record. */
    answer: <Reply extends { ok: boolean; data: Data }>(
      context: HostCallContext,
      request: () => Promise<Reply>,
    ): Promise<Reply> => takenOver(context, knownTo(context), request),

    /** Gives `write` what tells the caller's own changes from those of others. */
    save<Reply extends { ok: boolean; data: Data }>(
      context: HostCallContext,
      sent: Data,
      write: (merge: Merge) => Promise<Reply>,
    ): Promise<Reply> {
      const knewBefore = knownTo(context);
      const forms = formsOf(sent);
      const has = copyOf(forms);
      let isMerged = false;
      // Its next save may come before the reply: it then starts from this copy, and does again what this one could not.
      const knows: Knows = (key, form) => {
        if (isMerged) return has(key, form);
        return knewBefore(key, form) || (form === undefined && has(key));
      };
      return takenOver(context, knows, async () => {
        try {
          return await write({
            isNews: (key) => !knows(key),
            isUntouched: (key) => knewBefore(key, forms.get(key) ?? ""),
            isNewer: (key, stored) => !knewBefore(key, JSON.stringify(stored)),
            done() {
              isMerged = true;
            },
          });
        } catch (error) {
          isMerged = false;
          throw error;
        }
      });
    },
  };
}
