import type { BridgeStatus } from "../shared/bridge.ts";

/** A place that shows a part of the game's status. */
export interface StatusView {
  /** Names it in warnings and among the fingerprints. */
  name: string;
  show(status: BridgeStatus): void;
  /** The part of the status that it draws. While that stays the same, it is not drawn again. */
  part?(status: BridgeStatus): unknown;
  /** It still has something to draw, although the status is the same. */
  isBehind?(): boolean;
  /** The game has gone: empties what holds no longer. Called once each time. */
  clear?(): void;
}

/** A job in the game that the user waits for: while one is active, the status is read more often. */
export interface WatchedJob {
  isActive(): boolean;
  /** Asks for what the status leaves out, when there is a need; called after each poll while the page is seen. */
  refresh?(): Promise<unknown>;
}
