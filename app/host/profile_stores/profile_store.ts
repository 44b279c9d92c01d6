import { join } from "node:path";
import { mustWait, queueSettingsWrite } from "../files/write_queue.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { createCallersCopies, type Merge, REPLACING } from "./callers_copies.ts";
import {
  ChangeRefused,
  changeStore,
  type MakeChange,
  readStore,
  type StoreFormat,
  writeReply,
} from "./json_store.ts";

const NOT_READ = "Nothing was saved: this page may be out of date. Reload it, then repeat your change.";

/** For a file of many entries, to which the page and the phone each may add some. */
interface StoreEntries<Data> {
  /** Each with what tells it apart. */
  entriesOf(data: Data): (readonly [key: string, entry: unknown])[];
  /** The payload of a save, with what others have made of the file since its sender heard of it. */
  merged(payload: unknown, stored: Data, merge: Merge): unknown;
}

/** A file that is saved as one thing. */
const NO_ENTRIES: StoreEntries<unknown> = { entriesOf: () => [], merged: (payload) => payload };

/** One of the user's files. All that happens to it here happens in turn. */
export function profileStore<Data>(
  filename: string,
  format: StoreFormat<Data>,
  entries: StoreEntries<Data> = NO_ENTRIES,
) {
  const copies = createCallersCopies(entries.entriesOf);
  const filePath = (profile: string) => join(profile, filename);
  const read = (path: string) => readStore(path, format);

  const inTurn = changesInTurn(format);

  /** Both fail when the file can't be written, and leave it as it was. */
  const change = (path: string, make: MakeChange<Data, Data>) => inTurn.change(path, make);
  const write = (path: string, payload: unknown) =>
    inTurn.change(path, (stored) => entries.merged(payload, stored, REPLACING));

  /** As the page and the phone call them; they take over the record of each reply. */
  function operations(profile: string) {
    const path = filePath(profile);
    return {
      /** Finds what the caller has saved just before. */
      load: (context: HostCallContext) => copies.answer(context, () => inTurn.read(path)),

      /** Whoever has not read the file since our start would undo what has become of it: a phone's page outlives us. */
      save(context: HostCallContext, payload: unknown) {
        const record = payload ?? {};
        const hasRead = copies.hasRead(context);
        const { data } = format.normalize(record, new Date());
        return writeReply(() =>
          copies.save(context, data, (merge) =>
            inTurn.change(path, (stored, warnings, isThere) => {
              if (isThere && !hasRead) throw new ChangeRefused(NOT_READ);
              // A file that is missing or damaged says nothing of what the user had.
              const isSound = isThere && !warnings.length;
              const known = isSound ? merge : { ...REPLACING, isNews: merge.isNews };
              const merged = entries.merged(record, stored, known);
              merge.done();
              return merged;
            }),
          ),
        );
      },

      toldTo: copies.toldTo,

      change: (context: HostCallContext, make: MakeChange<Data, Data>) =>
        writeReply(() => copies.answer(context, () => change(path, make))),
    };
  }

  return { filePath, read, write, change, operations };
}

/**
 * Reads and changes files in turn. Changes that wait one behind the other are written in one go: however many there are,
 * a quit, which waits only so long, has them in the file after two writes.
 */
function changesInTurn<Data>(format: StoreFormat<Data>) {
  type Change = MakeChange<Data, unknown>;
  /** By the file: the last in its queue, which others may still join. */
  const open = new Map<string, ReturnType<typeof newGroup>>();

  function newGroup(path: string) {
    const changes: Change[] = [];
    const isJoined = mustWait(path);
    const written = queueSettingsWrite(path, () => {
      if (open.get(path) === group) open.delete(path);
      return changeStore(path, format, changes);
    });
    const group = { changes, written };
    if (isJoined) open.set(path, group);
    return group;
  }

  return {
    async change(path: string, make: Change) {
      const { changes, written } = open.get(path) ?? newGroup(path);
      const place = changes.push(make) - 1;
      const outcome = (await written)[place];
      if (outcome?.status !== "fulfilled") throw outcome?.reason;
      return outcome.value;
    },

    /** Finds what was asked for before, and nothing that comes later. */
    read(path: string) {
      open.delete(path);
      return queueSettingsWrite(path, () => readStore(path, format));
    },
  };
}
