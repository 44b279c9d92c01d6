/** Asks for the catalogs' pictures of many items in one call, and remembers what it has been told. */

import type { CatalogCardImage } from "../shared/card_pictures.ts";

const GATHERING_MS = 20;
const MOST_IN_A_CALL = 1000;
const MOST_KEPT = 4000;

type Answer = Promise<CatalogCardImage | undefined>;

interface Call {
  serials: Set<string>;
  rows: Promise<ReadonlyMap<string, CatalogCardImage>>;
}

export function createCatalogImages(ask: (typeof zorv)["itemCardImages"]) {
  const kept = new Map<string, Answer>();
  /** Still takes serials. */
  let open: Call | undefined;

  function gather(): Call {
    const serials = new Set<string>();
    const rows = new Promise((resolve) => setTimeout(resolve, GATHERING_MS)).then(async () => {
      if (open === call) open = undefined;
      const { ok, items, message } = await ask([...serials]);
      if (!ok) throw new Error(message);
      return new Map(items.map((row) => [row.serial, row]));
    });
    const call = { serials, rows };
    return call;
  }

  return {
    image(serial: string): Answer {
      const known = kept.get(serial);
      if (known) return known;
      if (!open || open.serials.size === MOST_IN_A_CALL) open = gather();
      open.serials.add(serial);
      const answer: Answer = open.rows.then(
        (rows) => rows.get(serial),
        () => {
          // That nobody could say is no answer: the next one who asks gets another try.
          if (kept.get(serial) === answer) kept.delete(serial);
          return undefined;
        },
      );
      kept.set(serial, answer);
      const [oldest = ""] = kept.keys();
      if (kept.size > MOST_KEPT) kept.delete(oldest);
      return answer;
    },
    clear: (): void => kept.clear(),
  };
}
