/** Whoever asks while it runs gets the outcome of that run. */
export function sharedRun<Result, Given extends unknown[]>(run: (...given: Given) => Promise<Result>) {
  let current: Promise<Result> | undefined;
  const ask = (...given: Given) => {
    current ??= run(...given).finally(() => {
      current = undefined;
    });
    return current;
  };
  return Object.assign(ask, { current: () => current });
}
