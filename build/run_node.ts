import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { constants } from "node:os";

const SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"] as const;

/** Runs Node.js in our place. */
export const runNode = (args: string[], env?: NodeJS.ProcessEnv): Promise<number> =>
  endOf(spawn(process.execPath, args, { stdio: "inherit", env }));

/** The code that a program in our place ends with. Whoever ends us means it, and it may take its time. */
export async function endOf(child: ChildProcess): Promise<number> {
  const passOn = (signal: NodeJS.Signals): void => {
    // Windows would end it at once. There, signals come from the console, which has told it already.
    if (process.platform !== "win32") child.kill(signal);
  };
  for (const signal of SIGNALS) process.on(signal, passOn);
  try {
    const [code, signal] = await once(child, "exit");
    return code ?? 128 + constants.signals[signal as NodeJS.Signals];
  } finally {
    for (const signal of SIGNALS) process.off(signal, passOn);
  }
}
