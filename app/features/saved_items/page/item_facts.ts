/** What the codes of saved items say of them: their kind, their maker, how rare they are, and their level. */

import { createListeners } from "../../../shared/listeners.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { resolveOfflineRows } from "../../item_resolver/page/index.ts";
import { serialLines } from "./saved_list.ts";

type Coded = Parameters<typeof serialLines>[0][number];

/** By code; one that says nothing is here as well. */
const known = new Map<string, object>();

/** An item may have several codes: the first one stands for it. */
const codeOf = (item: Coded): string => serialLines([item])[0] ?? "";

/** Until its code is read, an item is what the catalog said of it when it was saved. */
export function factsOf(item: Coded): Record<string, unknown> {
  const { type, manufacturer, rarity } = recordOf(item as object as Record<string, unknown>);
  return { item_type: type, manufacturer, rarity, ...known.get(codeOf(item)) };
}

const listeners = createListeners<"news">();

/** Whoever has asked for them: an item may be in sight in several places. */
export const onNewFacts = (draw: () => void) => listeners.on("news", draw);

/** What has been read is not read again. */
export async function learnFacts(items: readonly Coded[]): Promise<void> {
  const codes = items.map(codeOf).filter((code) => !known.has(code));
  if (!codes.length) return;
  for (const code of codes) known.set(code, {});
  const rows = await resolveOfflineRows(codes);
  let hasNews = false;
  for (const code of codes) {
    const { ok, card, isUnread } = rows.get(code) ?? { isUnread: true };
    // One that our data lacks says nothing: the catalog's word stays.
    if (ok && card) known.set(code, card);
    // The item tools have failed: whoever looks again gets another try.
    else if (isUnread) known.delete(code);
    hasNews ||= ok === true;
  }
  if (hasNews) listeners.tell("news");
}
