import { attempt } from "./attempt.ts";

let last: Promise<void> = Promise.resolve();

/**
 * Notices that open by themselves come one after the other, never on top of each other. A notice is over when its
 * promise settles.
 */
export function queueNotice(show: () => unknown): Promise<void> {
  last = last.then(() => attempt("notice failed", show, console.warn));
  return last;
}
