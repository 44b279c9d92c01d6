import { setTimeout as delay } from "node:timers/promises";

const lastWrites = new Map<string, Promise<unknown>>();

/**
 * Runs the action once every earlier one under the same key, a file or a folder, has ended, well or not. What
 * reads, changes and writes a file does all three in one action; an action must not queue another one under its own
 * key and wait for it.
 */
export function queueSettingsWrite<Result>(key: string, action: () => Promise<Result>): Promise<Result> {
  const result = (lastWrites.get(key) ?? Promise.resolve()).then(action);
  const ended = result.then(
    () => {},
    () => {},
  );
  lastWrites.set(key, ended);
  void ended.then(() => {
    if (lastWrites.get(key) === ended) lastWrites.delete(key);
  });
  return result;
}

/** A write that waits for the user, who must unlock the keyring first, may never end. */
const LAST_WRITES_MS = 5000;

/** Settles once all that was asked for is written. */
export async function settingsWritten(): Promise<void> {
  await Promise.race([Promise.all(lastWrites.values()), delay(LAST_WRITES_MS, undefined, { ref: false })]);
}
