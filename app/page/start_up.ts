import { attempt } from "./attempt.ts";

export interface StartUpStep {
  run(): unknown;
  /** Begins the warning when it fails. */
  warning: string;
}

/** One step after the other. One that fails must not keep the next ones from the user. */
export async function startUp(steps: readonly StartUpStep[]): Promise<void> {
  for (const { run, warning } of steps) await attempt(warning, run, console.warn);
}
