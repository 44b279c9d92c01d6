import { messageOf } from "../shared/errors.ts";

let last: Promise<unknown> = Promise.resolve();

/**
 * Notices that open by themselves come one after the other, never on top of each other. A notice is over when its
 * promise settles.
 */
export function queueNotice(show: () => unknown): Promise<void> {
  const over = last.then(show).then(
    () => {},
    (error) => console.warn(`[ZORV] notice failed: ${messageOf(error)}`),
  );
  last = over;
  return over;
}
