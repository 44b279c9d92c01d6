/*
 * Answers requests that name items by serial with one row per distinct serial, and passes decode
 * checks to an external tool. A request goes through its inputs, the cache, the decoder for what
 * the cache lacks, and then the card resolver. The rows are gathered in one map whose order is
 * that in which the inputs were first asked for. The cache is shared by all requests to one
 * instance and outlives them. Rows of serials that could not be decoded stay out of it, so the
 * next request tries those again.
 */
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { CardRecord } from "../shared/card_record.ts";
import {
  type SerialCardRequest,
  type SerialCardResolveResult,
  type SerialCardRow,
  type SerialDecodeCheckResult,
  serialCardOperations,
} from "../shared/serial_cards.ts";
import { humanizeSerialsForCards, manyItems, type Tools } from "./decode_serials.ts";
import type { ItemResolver } from "./item_resolver.ts";

const failed = (serial: string, message: string): SerialCardRow => ({
  ok: false,
  serial,
  card: null,
  message,
});

const resolved = (serial: string, human: string, card: CardRecord): SerialCardRow => ({
  ok: card.meta_ok,
  serial,
  human,
  card,
  message: card.meta_ok ? "Resolved offline." : "No offline card fields for this serial.",
});

/**
 * A list in `serials` wins over the single fields. Among those the first that is not null or
 * undefined counts, so an empty `serial` still hides a filled `human`.
 */
function inputsOf(request: unknown): string[] {
  const { serials, serial, human, text } = recordOf(request);
  const one = serial ?? human ?? text;
  const inputs = Array.isArray(serials) ? serials : one === undefined || one === null ? [] : [one];
  return inputs.map((input) => textOf(input));
}

/**
 * One readable card is enough for `ok`. A single card lends its own message; two good ones of
 * three give "Resolved 2/3 serial(s)."
 */
function replyWith(cards: SerialCardRow[]): SerialCardResolveResult {
  const count = cards.filter(({ ok }) => ok).length;
  const [only, ...others] = cards;
  return {
    ok: count > 0,
    cards,
    message: only && others.length === 0 ? only.message : `Resolved ${count}/${cards.length} serial(s).`,
  };
}

/** More than players look at in one go. A card has some kilobytes, and the host runs for hours beside the game. */
const MOST_KEPT = 2000;

/** Names items without the game, for the page and the phone. */
export function createSerialCards(tools: Tools, resolveCards: ItemResolver["resolveCards"]) {
  /** By what was asked for, and by the code that the item would have from us. */
  const cache = new Map<string, SerialCardRow>();

  function keep(key: string, row: SerialCardRow): void {
    cache.set(key, row);
    // A map lists its keys in the order of first insertion, so the first key is the oldest.
    // Setting a known key again does not make it younger.
    const [oldest = ""] = cache.keys();
    if (cache.size > MOST_KEPT) cache.delete(oldest);
  }

  async function resolveSerialCardPayload(request?: SerialCardRequest): Promise<SerialCardResolveResult> {
    if (request?.clearCache === true || request?.bustCache === true) cache.clear();
    const inputs = inputsOf(request);
    // Another request may empty the cache meanwhile.
    const rows = new Map(inputs.filter(Boolean).map((input) => [input, cache.get(input)]));
    // Rows with `ok: false` count as known too if the cache holds them; only inputs without a row
    // go to the decoder.
    const unknown = [...rows.keys()].filter((input) => !rows.get(input));
    const decoded = [...(await humanizeSerialsForCards(tools, unknown))];
    const readable = decoded.flatMap(([input, entry]) => (entry.ok ? { input, ...entry } : []));
    // The texts go out in the order of `readable`, and the cards are matched by place below.
    // Filtering or sorting either list in between would give items the wrong cards.
    const { cards, stats } = await resolveCards(readable.map(({ human }) => human));

    for (const [input, entry] of decoded) {
      if (!entry.ok) rows.set(input, { ...failed(input, entry.message), isUnread: entry.isUnread });
    }
    readable.forEach(({ input, human, serialized }, place) => {
      const row = resolved(serialized, human, cards[place] as CardRecord);
      rows.set(input, row);
      for (const key of [input, serialized]) if (key) keep(key, row);
    });
    // Blank inputs are dropped when there are others. If all are blank, each gets a failed row;
    // with no inputs at all the reply has no cards and says "Resolved 0/0 serial(s)."
    const shown = rows.size ? [...rows.values()] : inputs.map(() => failed("", "Empty serial."));
    return { ...replyWith(shown as SerialCardRow[]), stats };
  }

  return {
    resolveSerialCardPayload,
    clearSerialCardResolveCache: () => cache.clear(),
    handlers: handlersOf(serialCardOperations, {
      // A thrown error becomes an ordinary reply with `ok: false`, so the caller reads one shape
      // either way.
      serialCardResolve: (_context, request) =>
        resolveSerialCardPayload(request).catch((error) => ({
          ok: false,
          cards: [],
          message: messageOf(error),
        })),
      // A string goes to the script as it is, anything else as JSON, with null and undefined sent
      // as "{}".
      serialDecodeCheck: (_context, input) =>
        tools.runExternalPythonJson<SerialDecodeCheckResult>(
          manyItems("check_levels", "sys.stdin.read()"),
          typeof input === "string" ? input : JSON.stringify(input ?? {}),
          60_000,
        ),
    }),
  };
}
