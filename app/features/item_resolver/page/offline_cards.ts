/** What items are, without asking the game. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { CardRecord } from "../shared/card_record.ts";
import type { SerialCardRow } from "../shared/serial_cards.ts";

const MOST_AT_ONCE = 40;
const MOST_KEPT = 5000;

/**
 * By each code that an item may have. The game's data stays as it is while the application runs, so what the host has
 * said once still holds, though the next request makes it forget its own cards.
 */
const known = new Map<string, SerialCardRow>();

/** A code that the host had no answer for is missing. */
export async function resolveOfflineRows(
  serials: readonly unknown[],
): Promise<ReadonlyMap<string, SerialCardRow>> {
  const codes = [...new Set(serials.map((serial) => textOf(serial)))].filter((code) => code.startsWith("@U"));
  const rows = new Map<string, SerialCardRow>();
  const take = (code: string, row: SerialCardRow | undefined) => {
    if (row) for (const key of [code, row.serial]) if (key) rows.set(key, row);
  };
  for (const code of codes) take(code, known.get(code));
  const unknown = codes.filter((code) => !rows.has(code));
  for (let at = 0; at < unknown.length; at += MOST_AT_ONCE) {
    const asked = unknown.slice(at, at + MOST_AT_ONCE);
    const answers = await ask(asked, at === 0);
    for (const [place, code] of asked.entries()) take(code, answers[place]);
  }
  keep(rows);
  return rows;
}

async function ask(serials: string[], clearCache: boolean): Promise<SerialCardRow[]> {
  try {
    const { ok, cards, message } = await zorv.serialCardResolve({ serials, clearCache });
    if (!ok) appendActivity(`Inventory: serialCardResolve chunk failed: ${message || "no result"}`);
    return cards ?? [];
  } catch (error) {
    appendActivity(`Inventory: serialCardResolve threw: ${messageOf(error)}`);
    return [];
  }
}

/** What could not be decoded is asked for again: the tools may have been missing. */
function keep(rows: ReadonlyMap<string, SerialCardRow>): void {
  if (known.size + rows.size > MOST_KEPT) known.clear();
  for (const [code, row] of rows) if (row.card) known.set(code, row);
}

export async function resolveOfflineCardMap(
  serials: readonly unknown[],
): Promise<ReadonlyMap<string, CardRecord>> {
  const rows = await resolveOfflineRows(serials);
  return new Map([...rows].flatMap(([code, { ok, card }]) => (ok && card ? [[code, card]] : [])));
}
