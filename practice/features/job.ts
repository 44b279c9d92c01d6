/** Work that takes time but no timer: how far it is follows from the clock alone. */
export interface Job {
  steps: number;
  startsAt: number;
}

const STEP_MS = 400;

export const endOf = ({ steps, startsAt }: Job): number => startsAt + steps * STEP_MS;

export function progressOf({ steps, startsAt }: Job, now: number) {
  const done = Math.min(Math.max(Math.floor((now - startsAt) / STEP_MS), 0), steps);
  return { done, percent: Math.round((done / steps) * 100), active: done < steps };
}
