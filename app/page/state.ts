/**
 * All that the page remembers while it is open, in one record that the browser's console can show. Each feature
 * declares its own slice and uses the fields of another one through that feature's slice.
 */
export const state: Record<string, unknown> = {};

/** Gives the one record itself, typed as the slice: copied or listed, it holds the fields of all. */
export function stateSlice<Slice extends object>(initial: Slice): Slice {
  const taken = Object.keys(initial).find((field) => field in state);
  if (taken) throw new Error(`Two features keep a field "${taken}"`);
  return Object.assign(state, initial);
}
