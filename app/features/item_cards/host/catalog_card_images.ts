/** Pictures of items that the code catalogs have published. */

import { LONGEST_SENT } from "../../../shared/item_serial.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import type { CatalogCardImage, PublishedImage, PublishedImages } from "../shared/card_pictures.ts";

export interface CatalogCardImages {
  /** One row for each different code, in the order of their first appearance. */
  lookup(serials: readonly unknown[]): Promise<CatalogCardImage[]>;
  /** For when the catalogs have changed. */
  reset(): void;
}

interface ImageSources {
  /** The pictures of all catalogs. */
  load(): Promise<PublishedImages>;
  /** One key for each code; items with the same key look alike, and one without has no likeness. */
  identify(serials: readonly string[]): Promise<unknown>;
}

/** By identity key. */
type Likenesses = ReadonlyMap<unknown, PublishedImage>;

const isItemCode = (code: unknown): code is string =>
  typeof code === "string" && code.startsWith("@U") && code.length <= LONGEST_SENT;

export function createCatalogCardImages({ load, identify }: ImageSources): CatalogCardImages {
  let keys = new Map<string, unknown>();
  let index = madeOnce(build);

  async function build() {
    const { screenshots, drawn } = await load();
    return {
      exact: new Map([...screenshots, ...drawn]),
      /** Few lookups need them, and the tools take their time for a whole catalog. */
      alike: madeOnce(async (): Promise<Likenesses> => {
        const known = await keysOf([...screenshots.keys()]);
        const found = [...screenshots].map(([serial, image]) => [known.get(serial), image] as const);
        // The first picture of a kind stays.
        return new Map(found.filter(([key]) => key).reverse());
      }),
    };
  }

  async function keysOf(serials: readonly string[]): Promise<ReadonlyMap<string, unknown>> {
    const known = keys;
    const unknown = serials.filter((serial) => !known.has(serial));
    if (unknown.length === 0) return known;
    const found = await identify(unknown);
    if (!Array.isArray(found) || found.length !== unknown.length) {
      throw new Error("Serial identity unavailable");
    }
    for (const [place, serial] of unknown.entries()) known.set(serial, found[place]);
    return known;
  }

  /** Needs Python. Without it, the pictures of the very items still answer. */
  async function likenessesOf(codes: readonly string[], alike: () => Promise<Likenesses>) {
    try {
      const images = await alike();
      // Most players have no catalog with pictures, and a card should not wait for Python then.
      if (images.size === 0) return undefined;
      const known = await keysOf(codes);
      return new Map(codes.map((code) => [code, images.get(known.get(code))]));
    } catch {
      return undefined;
    }
  }

  return {
    async lookup(serials) {
      const codes = [...new Set(serials)].filter(isItemCode);
      const { exact, alike } = await index();
      const missing = codes.filter((code) => !exact.has(code));
      const likenesses = missing.length ? await likenessesOf(missing, alike) : undefined;
      return codes.map((serial) => ({ serial, ...(exact.get(serial) ?? likenesses?.get(serial)) }));
    },
    reset() {
      keys = new Map();
      index = madeOnce(build);
    },
  };
}
