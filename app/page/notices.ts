import { createJobQueue } from "../shared/job_queue.ts";
import { attempt } from "./attempt.ts";

const inTurn = createJobQueue(1);

/**
 * Notices that open by themselves come one after the other, never on top of each other. A notice is over when its
 * promise settles.
 */
export const queueNotice = (show: () => unknown): Promise<void> =>
  inTurn(() => attempt("notice failed", show, console.warn));
