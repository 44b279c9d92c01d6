/** Whoever asks while it runs gets the outcome of that run. */
export function sharedRun<Result>(run: () => Promise<Result>) {
  let current: Promise<Result> | undefined;
  const ask = () => {
    current ??= run().finally(() => {
      current = undefined;
    });
    return current;
  };
  return Object.assign(ask, { current: () => current });
}
