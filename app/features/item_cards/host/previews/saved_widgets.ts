import { createHash } from "node:crypto";
import { stat } from "node:fs/promises";
import { join } from "node:path";
import { namesIn } from "../../../../host/files/entries.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { madeOnce } from "../../../../shared/made_once.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { NATIVE_CARD_SCHEMA, type NativePreviewRecord } from "../../shared/card_pictures.ts";
import { readCached, writeCached } from "./cache_files.ts";

/** What the game has said of an item's card, and in which of its runs. */
export type SavedWidget = Pick<NativePreviewRecord, "schema" | "session" | "serial" | "widget">;

export const isSession = (value: unknown): value is string =>
  typeof value === "string" && /^\w{32}$/.test(value);

export const keyOf = (...texts: string[]): string =>
  createHash("sha256").update(JSON.stringify(texts)).digest("hex");

/** Nothing for what is in another form. */
export function savedWidget(value: unknown): SavedWidget | undefined {
  const { schema, session, serial, widget } = recordOf(value);
  const isKnown = schema === NATIVE_CARD_SCHEMA && isSession(session) && typeof serial === "string";
  return isKnown && isRecord(widget) ? { schema, session, serial, widget } : undefined;
}

/** One file for each item and run of the game. */
export function createSavedWidgets(folder: string) {
  /** The key of each item's newest file. */
  const newest = madeOnce(findNewest);

  const pathOf = (key: string) => join(folder, `${key}.json`);
  const widgetKey = (session: string, serial: string) => keyOf(NATIVE_CARD_SCHEMA, session, serial);

  async function readKey(key: string): Promise<SavedWidget | undefined> {
    const saved = savedWidget(await readCached(pathOf(key)));
    return saved && widgetKey(saved.session, saved.serial) === key ? saved : undefined;
  }

  async function findNewest(): Promise<Map<string, string>> {
    const found = new Map<string, { key: string; time: number }>();
    for (const name of await namesIn(folder)) {
      const [, key] = /^([\da-f]{64})\.json$/.exec(name) ?? [];
      const saved = key && (await readKey(key));
      if (!saved) continue;
      const { mtimeMs: time } = await stat(pathOf(key));
      if (time > (found.get(saved.serial)?.time ?? Number.NEGATIVE_INFINITY))
        found.set(saved.serial, { key, time });
    }
    return new Map([...found].map(([serial, { key }]) => [serial, key]));
  }

  return {
    read: (session: string, serial: string) => readKey(widgetKey(session, serial)),
    async write(saved: SavedWidget): Promise<void> {
      const key = widgetKey(saved.session, saved.serial);
      await writeCached(pathOf(key), saved, "Native card data");
      newest.begun()?.then(
        (known) => known.set(saved.serial, key),
        () => {},
      );
    },
    /** From whichever run of the game; all files are looked through once. */
    async readNewest(serial: string): Promise<SavedWidget | undefined> {
      const key = (await newest()).get(serial);
      return key ? readKey(key) : undefined;
    },
  };
}
