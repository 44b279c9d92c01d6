import { stateSlice } from "../../../page/state.ts";

export const runState = stateSlice({
  /** Waves are coming, as far as the game has told. */
  hoardRunning: false,
  /** The game is asked for the run after each poll. */
  hoardStatusWatch: false,
});
