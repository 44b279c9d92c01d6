import { createListeners } from "../../shared/listeners.ts";
import { fromBase64, readPlainData, writePlainData } from "../../shared/plain_data.ts";
import { type FromPage, type PageSetup, TO_HOST, TO_PAGE, type ToPage } from "../page_protocol.ts";
import { rememberFilePaths } from "./file_paths.ts";
import { lendStorage } from "./lend_storage.ts";
import { refuseBrowserKeys, refuseStrayDrops } from "./not_a_browser.ts";
import { watchPlacement } from "./watch_placement.ts";

/** The host writes this record in front of the script. */
declare const zorvSetup: PageSetup;

interface Waiting {
  resolve(reply: unknown): void;
  reject(error: Error): void;
}

function unpack(packed: string): Promise<unknown> {
  const unpacked = new Blob([fromBase64(packed)]).stream().pipeThrough(new DecompressionStream("gzip"));
  return new Response(unpacked).json();
}

function installPageApi(tell: (message: FromPage) => void): void {
  const waiting = new Map<number, Waiting>();
  const subscribers = createListeners<string, unknown>();
  const files = rememberFilePaths((batch) => tell({ files: batch }));
  let lastId = 0;

  const call =
    (name: string) =>
    (...args: unknown[]): Promise<unknown> =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        // Arguments that can't be written fail here, and then nobody waits.
        tell({ call: name, id, args });
        waiting.set(id, { resolve, reject });
      });

  const subscribe =
    (name: string) =>
    (callback: unknown): (() => void) =>
      typeof callback === "function"
        ? // Each on its own: one failing callback keeps nothing from the others.
          subscribers.on(name, (payload) => queueMicrotask(() => callback(payload)))
        : () => {};

  /** Long messages come in parts, one right after the other. */
  let begun = "";
  const deliver = (part: string, goesOn: boolean): void => {
    begun += part;
    if (goesOn) return;
    const text = begun;
    begun = "";
    const message = readPlainData(text) as ToPage;
    if ("notification" in message) {
      subscribers.tell(message.notification, message.payload);
    } else if ("paths" in message) {
      files.learn(message.files, message.paths);
    } else {
      const caller = waiting.get(message.id);
      waiting.delete(message.id);
      if ("error" in message) caller?.reject(new Error(message.error));
      else if ("packed" in message) caller?.resolve(unpack(message.packed));
      else caller?.resolve(message.reply);
    }
  };

  Object.defineProperty(window, TO_PAGE, { value: Object.assign(deliver, { files: files.batch }) });
  Object.defineProperty(window, zorvSetup.api, {
    value: Object.freeze({
      ...Object.fromEntries(zorvSetup.methods.map((name) => [name, call(name)])),
      ...Object.fromEntries(zorvSetup.subscriptions.map((name) => [name, subscribe(name)])),
      getPathForFile: files.pathOf,
    }),
  });
}

/** A window that is covered or minimized draws nothing, and is ready all the same. */
const UNSEEN_MS = 1000;

/** Until the player sees what the page's scripts have made of it. */
const seen = () =>
  new Promise<void>((resolve) => {
    // The frame is drawn between this call and the next task.
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, document.hidden ? 0 : UNSEEN_MS);
  });

refuseBrowserKeys();
lendStorage();

if (window === window.top && location.origin === zorvSetup.origin) {
  const page = window as unknown as Record<string, (text: string) => void>;
  const toHost = page[TO_HOST];
  delete page[TO_HOST];
  if (toHost) {
    const tell = (message: FromPage) => toHost(writePlainData(message));
    installPageApi(tell);
    watchPlacement((placement) => tell({ placement }));
    refuseStrayDrops();
    addEventListener("DOMContentLoaded", () => void seen().then(() => tell({ loaded: true })));
  }
}
