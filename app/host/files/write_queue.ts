const lastWrites = new Map<string, Promise<unknown>>();

/**
 * Runs the action once every earlier one under the same key, a file or a folder, has ended, well or not. What
 * reads, changes and writes a file does all three in one action; an action must not queue another one under its own
 * key and wait for it. Profile stores queue by themselves, and so does `writeChosenFile`.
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

/** Whether an action under this key would have to wait now. */
export const mustWait = (key: string): boolean => lastWrites.has(key);

/** Settles once all that was asked for is written. That may be never: the user must unlock the keyring for some. */
export async function settingsWritten(): Promise<void> {
  await Promise.all(lastWrites.values());
}
