/**
 * The player's choice for his lobby is kept twice: in the small storage, which is there at once, and in the large one,
 * which also takes long lists. Whichever is newer holds.
 */

import { messageOf } from "../../../shared/errors.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { Loose } from "./fields.ts";

interface Storages {
  readSmall(): Loose;
  /** False when there is no room. */
  writeSmall(text: string): boolean;
  large: { load(): Promise<unknown>; save(selection: object): Promise<unknown> };
  now?: () => number;
}

/** In characters: to write more than this into the small storage would make each letter typed wait. */
const LONG = 200_000;

const savedAt = ({ saved_at }: Loose): number => numberOf(saved_at) ?? 0;
const isThere = (selection: Loose): boolean => Object.keys(selection).length > 0;

export function keptSelection({ readSmall, writeSmall, large, now = Date.now }: Storages) {
  let newest = 0;
  let isEdited = false;

  return {
    /** `mayShow` is asked for the large storage, which may answer late. */
    async load(show: (selection: Loose) => void, mayShow: () => boolean): Promise<void> {
      const small = readSmall();
      newest = savedAt(small);
      if (isThere(small)) show(small);
      const found = recordOf(await large.load().catch(() => null));
      if (!isThere(found) || savedAt(found) < newest || isEdited || !mayShow()) return;
      newest = savedAt(found);
      show(found);
    },

    /** Gives what went wrong; empty when it is safe in one of them. */
    async save(selection: object): Promise<string> {
      isEdited = true;
      newest = Math.max(now(), newest + 1);
      const stamped = { ...selection, saved_at: newest };
      const isLong = Object.values(stamped).join("").length > LONG;
      const writeInSmall = () => writeSmall(JSON.stringify(stamped));
      const isInSmall = !isLong && writeInSmall();
      try {
        await large.save(stamped);
        return "";
      } catch (error) {
        return isInSmall || writeInSmall() ? "" : messageOf(error);
      }
    },
  };
}

const STORE = "settings";
const KEY = "selection";

const open = madeOnce(
  () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open("zorv-afk-settings", 1);
      request.onupgradeneeded = () => request.result.createObjectStore(STORE);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    }),
);

/** Settles once the browser has carried it out as a whole. */
async function run(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => Pick<IDBRequest<unknown>, "result">,
): Promise<unknown> {
  const transaction = (await open()).transaction(STORE, mode);
  const request = ask(transaction.objectStore(STORE));
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error("Settings could not be saved"));
  });
}

/** The large storage: long item lists do not fit into the small one. */
export const selectionDatabase = {
  load: () => run("readonly", (store) => store.get(KEY)),
  save: (selection: object) => run("readwrite", (store) => store.put(selection, KEY)),
};
