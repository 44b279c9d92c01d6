import { join } from "node:path";
import { queueSettingsWrite } from "../files/write_queue.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { createCallersCopies } from "./callers_copies.ts";
import { changeStore, type MakeChange, readStore, type StoreFormat, writeReply } from "./json_store.ts";

/** For a file of many entries, to which the page and the phone each may add some. */
interface StoreEntries<Data> {
  /** What tells the entries apart. */
  keysOf(data: Data): unknown[];
  /** The payload of a save, and the stored entries that are news to its sender. */
  withNews(payload: unknown, stored: Data, isNews: (key: unknown) => boolean): unknown;
}

/** A file that is saved as one thing. */
const NO_ENTRIES: StoreEntries<unknown> = { keysOf: () => [], withNews: (payload) => payload };

/** One of the user's files. All that happens to it here happens in turn. */
export function profileStore<Data>(
  filename: string,
  format: StoreFormat<Data>,
  entries: StoreEntries<Data> = NO_ENTRIES,
) {
  const copies = createCallersCopies(entries.keysOf);
  const filePath = (profile: string) => join(profile, filename);
  const read = (path: string) => readStore(path, format);

  const replace = (path: string, make: MakeChange<Data, unknown>) =>
    queueSettingsWrite(path, () => changeStore(path, format, make));

  /** Both fail when the file can't be written, and leave it as it was. */
  const change = (path: string, make: MakeChange<Data, Data>) => replace(path, make);
  const write = (path: string, payload: unknown) =>
    replace(path, (stored) => entries.withNews(payload, stored, () => false));

  /** As the page and the phone call them; they take over the record of each reply. */
  function operations(profile: string) {
    const path = filePath(profile);
    return {
      /** Finds what the caller has saved just before. */
      load: (context: HostCallContext) =>
        copies.answer(context, () => queueSettingsWrite(path, () => read(path))),

      save(context: HostCallContext, payload: unknown) {
        const record = payload ?? {};
        const { data } = format.normalize(record, new Date());
        return writeReply(() =>
          copies.save(context, data, (isNews) =>
            replace(path, (stored) => entries.withNews(record, stored, isNews)),
          ),
        );
      },

      change: (context: HostCallContext, make: MakeChange<Data, Data>) =>
        writeReply(() => copies.answer(context, () => change(path, make))),
    };
  }

  return { filePath, read, write, change, operations };
}
