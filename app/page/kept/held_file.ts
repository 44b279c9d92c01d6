/**
 * One of the user's files, as the page holds it. Whatever changes it goes through here: one change after the other is
 * saved, each made of the file as the one before has left it. So all of them hold, and one that fails takes nothing
 * else with it.
 */

import { messageOf } from "../../shared/errors.ts";
import { createJobQueue } from "../../shared/job_queue.ts";
import type { StoreReadResult, StoreWriteReply } from "../../shared/profile_stores.ts";

/** Is made several times of the same data, so it does nothing else and can't fail. */
type Change<Data> = (data: Data) => Data;

interface HostFile<Data extends object, Stored extends Data = Data> {
  load(): Promise<StoreReadResult<Stored>>;
  save(data: Data): Promise<StoreWriteReply<Stored>>;
  /** Hears of each change, also before it is saved. Without data, the problem says why there is none. */
  show(data: Data | undefined, problem: string): void;
}

type LoadReply = { ok: true; warnings: readonly string[] } | { ok: false; message: string };

/** On their way, in all files: one that waits for the one before it is known to the page alone. */
const unsaved = new Set<Promise<unknown>>();

/** For whoever ends the page. What is changed meanwhile is waited for as well. */
export async function allSaved(): Promise<void> {
  for (const change of unsaved) await Promise.allSettled([change]);
}

export function heldFile<Data extends object, Stored extends Data = Data>(file: HostFile<Data, Stored>) {
  /** As the file has it; nothing until it could be read. */
  let stored: Data | undefined;
  let problem = "";
  /** Those that are not in the file yet, in their order. */
  let onTheWay: readonly Change<Data>[] = [];
  const inTurn = createJobQueue(1);

  const show = (): void =>
    file.show(stored && onTheWay.reduce<Data>((data, change) => change(data), stored), problem);

  function takeOver(data: Data | undefined, message = ""): void {
    stored = data;
    problem = message;
    show();
  }

  async function load(): Promise<LoadReply> {
    const { ok, data, warnings, message } = await file
      .load()
      .catch((error) => ({ ok: false, data: undefined, warnings: [], message: messageOf(error) }));
    if (ok && data) {
      takeOver(data);
      return { ok: true, warnings };
    }
    takeOver(undefined, message || "The file could not be read.");
    return { ok: false, message: problem };
  }

  /** What is not known would be written over. */
  async function save(change: Change<Data>): Promise<StoreWriteReply<Stored>> {
    if (!stored) await load();
    return stored ? file.save(change(stored)) : { ok: false, message: problem };
  }

  return {
    load: (): Promise<LoadReply> => inTurn(load),

    /** Shows the change at once, and takes it back if it can't be saved. */
    change(change: Change<Data>): Promise<StoreWriteReply<Stored>> {
      onTheWay = [...onTheWay, change];
      show();
      const saved = inTurn(async () => {
        const reply = await save(change)
          .finally(() => {
            onTheWay = onTheWay.slice(1);
          })
          .catch(async (error): Promise<StoreWriteReply<Stored>> => {
            // The file may have changed all the same, also by what others have added to it. The host takes us to know
            // of that, and would delete whatever our next save leaves out.
            await load();
            return { ok: false, message: `The application has not answered. (${messageOf(error)})` };
          });
        if (reply.ok) takeOver(reply.data);
        else show();
        return reply;
      });
      unsaved.add(saved);
      const forget = () => unsaved.delete(saved);
      saved.then(forget, forget);
      return saved;
    },

    /** For changes that the host makes by itself, as an import does: the page takes over what the reply has. */
    changeInHost: <Reply extends StoreWriteReply<Stored>>(request: () => Promise<Reply>): Promise<Reply> =>
      inTurn(async () => {
        const reply = await request().catch(async (error) => {
          await load();
          throw error;
        });
        if (reply.ok) takeOver(reply.data);
        return reply;
      }),
  };
}
