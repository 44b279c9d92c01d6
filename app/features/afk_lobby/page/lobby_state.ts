import { stateSlice } from "../../../page/state.ts";
import type { Loose } from "./fields.ts";

export const lobbyState = stateSlice({
  /** What the game has said last of its lobby; null while it says nothing. */
  afkLobby: null as Loose | null,
  /** A start or stop is on its way. */
  afkIsBusy: false,
});

export const isRunning = (): boolean => lobbyState.afkLobby?.enabled === true;

/** What the game works by, or is just being told, is not changed under its hands. */
export const isLocked = (): boolean => isRunning() || lobbyState.afkIsBusy;
