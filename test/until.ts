import assert from "node:assert/strict";
import { setTimeout as delay } from "node:timers/promises";

/** Only for what never comes: a busy machine with two cores takes ten times as long as an idle one with eight. */
export const PATIENCE_MS = 60_000;

/** Waits for what no page can say, and gives it. */
export async function until<T>(what: string, find: () => T | Promise<T>): Promise<NonNullable<T>> {
  const end = Date.now() + PATIENCE_MS;
  while (true) {
    const found = await find();
    if (found) return found;
    assert.ok(Date.now() < end, `waited in vain until ${what}`);
    await delay(20);
  }
}
