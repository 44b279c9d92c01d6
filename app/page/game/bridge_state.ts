import type { GameParameters } from "../../shared/bridge.ts";
import { stateSlice } from "../state.ts";

/** What the last status said of the game and of the connection to it. */
export const bridgeState = stateSlice({
  bridgeOnline: false,
  /** It was there a moment ago, and says nothing now: it loads a map, say. */
  isGameSilent: false,
  /** When the last status was asked for: it may be older than what a command has brought about. */
  statusAskedAt: 0,
  /** The game has put its whole picture together; until then numbers may still be missing. */
  snapshotReady: false,
  bridgeDiagnostics: {} as Record<string, unknown>,
  gameParameters: {
    player_level_cap: 70,
    item_level_cap: 70,
    specialization_level_cap: 701,
    vault_card_level_cap: 9999,
  } as GameParameters,
});
