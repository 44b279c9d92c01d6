import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { type Command, endInput } from "../../../desktop/system/commands.ts";
import { type Machine, thisMachine } from "../../../desktop/system/machine.ts";

/** The computer that the game is on. Tests hand in one that follows the rules of another system. */
export interface GameMachine extends Machine {
  /** Where Linux tells of what runs. */
  processFolder: string;
  userId: number | undefined;
  /** Gives what a program says; it shows no window. */
  run(program: Command, withinMs?: number): Promise<string>;
}

const MOST_OUTPUT = 4 * 1024 * 1024;

/** In a run from source, another folder can stand in for the processes of this computer. */
export const thisGameMachine = (packaged: boolean): GameMachine => ({
  ...thisMachine(),
  processFolder: (!packaged && process.env.ZORV_PROCESSES) || "/proc",
  userId: process.getuid?.(),
  async run({ file, args, env }, withinMs = 0) {
    const running = promisify(execFile)(file, args, {
      env: { ...process.env, ...env },
      windowsHide: true,
      timeout: withinMs,
      maxBuffer: MOST_OUTPUT,
    });
    endInput(running.child);
    return (await running).stdout;
  },
});
