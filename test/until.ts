import assert from "node:assert/strict";
import { setTimeout as delay } from "node:timers/promises";

/** Only for what never comes: a busy machine with two cores takes ten times as long as an idle one with eight. */
export const PATIENCE_MS = 60_000;

/** Waits for what no page can say. */
export async function until(what: string, isSo: () => unknown): Promise<void> {
  const end = Date.now() + PATIENCE_MS;
  while (!(await isSo())) {
    assert.ok(Date.now() < end, `waited in vain until ${what}`);
    await delay(20);
  }
}
