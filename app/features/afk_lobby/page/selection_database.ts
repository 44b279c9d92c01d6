/** The browser's large storage. Long item lists do not fit into the small one. */

import { madeOnce } from "../../../shared/made_once.ts";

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

export const selectionDatabase = {
  load: () => run("readonly", (store) => store.get(KEY)),
  save: (selection: object) => run("readwrite", (store) => store.put(selection, KEY)),
};
