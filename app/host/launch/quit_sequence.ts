import { messageOf } from "../../shared/errors.ts";

type Step = () => unknown;

interface QuitSequence {
  /** What has to finish before this process ends; the quit waits for all of it together. */
  hold(release: Step): void;
  /** Runs once nothing holds the quit any more; the steps follow one another, each with as much time as a hold. */
  shutDown(step: Step): void;
  /** Starts the sequence; every further request joins the one under way. */
  request(): Promise<void>;
}

/** Whoever takes longer than this is left behind: a process that nobody sees must not stay. */
const LIMIT_MS = 15_000;

export function createQuitSequence(warn: (text: string) => void): QuitSequence {
  const holds: Step[] = [];
  const steps: Step[] = [];
  let running: Promise<void> | undefined;

  const guarded = async (step: Step): Promise<void> => {
    try {
      await step();
    } catch (error) {
      warn(`A step of the shutdown failed: ${messageOf(error)}`);
    }
  };
  const inTime = async (ending: Promise<unknown>): Promise<void> => {
    let limit: NodeJS.Timeout | undefined;
    const outOfTime = new Promise((resolve) => {
      limit = setTimeout(resolve, LIMIT_MS);
    });
    await Promise.race([ending, outOfTime]);
    clearTimeout(limit);
  };
  const run = async (): Promise<void> => {
    await inTime(Promise.all(holds.map(guarded)));
    for (const step of steps) await inTime(guarded(step));
  };

  return {
    hold: (release) => void holds.push(release),
    shutDown: (step) => void steps.push(step),
    request: () => {
      running ??= run();
      return running;
    },
  };
}
