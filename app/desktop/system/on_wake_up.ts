/** How often we look at the clock. */
const LOOK_MS = 10_000;
/** Nothing but sleep makes a process miss so much: a busy machine is late by a few seconds. */
const MISSED_MS = 30_000;

/** Runs after the computer has slept. No system need tell us: the clock has gone on without us. */
export function onWakeUp(wokenUp: () => void, now: () => number = Date.now): () => void {
  let before = now();
  const looking = setInterval(() => {
    const missed = now() - before - LOOK_MS;
    before = now();
    if (missed > MISSED_MS) wokenUp();
  }, LOOK_MS);
  looking.unref();
  return () => clearInterval(looking);
}
