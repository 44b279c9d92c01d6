import { stateSlice } from "../../../page/state.ts";

export const runState = stateSlice({
  /** Waves are coming, as far as the game has told. */
  hoardRunning: false,
  /** What the game has last said of them. */
  hoardMessage: "",
  /** The game is asked for the run after each poll. */
  hoardStatusWatch: false,
});

/** The wave that is fought now, as far as the game says so: "Wave 2 of 3: 4 enemies left." */
export function currentWave(): { number: number; title: string; rest: string } | undefined {
  const found = runState.hoardRunning && /^(Wave (\d+) of \d+): (.+)$/.exec(runState.hoardMessage);
  if (!found) return;
  const [, title = "", number, rest = ""] = found;
  return { number: Number(number), title, rest };
}
