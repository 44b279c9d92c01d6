import { join } from "node:path";
import { isRecord } from "../../shared/plain_data.ts";
import { queueSettingsWrite } from "../write_queue.ts";
import { readStore, type StoreFormat, writeReply, writeStore } from "./json_store.ts";

/** One of the user's files that is only ever read whole and written whole. */
export function profileStore<Data>(filename: string, format: StoreFormat<Data>) {
  const filePath = (profile: string) => join(profile, filename);
  const read = (path: string) => readStore(path, format);

  /** Fails when the file can't be written. */
  const write = (path: string, payload: unknown) =>
    queueSettingsWrite(path, () => {
      const now = new Date();
      // Stores that don't keep the time of the write drop it.
      const stamped = isRecord(payload) ? { ...payload, updated_at: now.toISOString() } : payload;
      return writeStore(path, format, stamped, now);
    });

  /** As the page and the phone call them. */
  const operations = (profile: string) => ({
    load: () => read(filePath(profile)),
    save: (_context: unknown, payload: unknown) => writeReply(() => write(filePath(profile), payload ?? {})),
  });

  return { filePath, read, write, operations };
}
