import type { BridgeStatus } from "../../shared/bridge.ts";
import { attempt } from "../attempt.ts";
import type { ProgressView } from "../bulk_progress/describe_progress.ts";
import { stateSlice } from "../state.ts";
import { stableFingerprint } from "./poll_coordinator.ts";

/** A place that shows a part of the game's status. */
export interface StatusView {
  /** Names it in warnings and among the fingerprints. */
  name: string;
  /** Where it shows answers as well, `isStatusLate` says whether they still count. */
  show(status: BridgeStatus): void;
  /** The part of the status that it draws. While that stays the same, it is not drawn again. */
  part?(status: BridgeStatus): unknown;
  /** It still has something to draw, although the status is the same. */
  isBehind?(): boolean;
  /** The game has gone: empties what holds no longer. Called once each time. */
  clear?(): void;
}

/** A job in the game that the user waits for. */
export interface GameJob {
  /** While one is, the status is read more often. */
  isActive(): boolean;
  /** How far it is, for the bar that every page has; null when there is nothing to tell. */
  progress?(): ProgressView | null;
  /** Asks for what the status leaves out, when there is a need; called after each poll while the page is seen. */
  refresh?(): Promise<unknown>;
}

/** Stands where a view was emptied, so that it is not emptied again. */
const OFFLINE = "offline";

const { bridgeFingerprints: drawn } = stateSlice({
  /** What each view drew last. */
  bridgeFingerprints: {} as Record<string, string>,
});

/** Tells every view of a status; null says that the game is gone. */
export function drawStatus(views: readonly StatusView[], status: BridgeStatus | null): void {
  for (const view of views) {
    void attempt(`${view.name} could not be shown`, () => (status ? draw(view, status) : empty(view)));
  }
}

function draw(view: StatusView, status: BridgeStatus): void {
  const fingerprint = view.part ? stableFingerprint(view.part(status)) : "";
  if (view.part && fingerprint === drawn[view.name] && !view.isBehind?.()) return;
  view.show(status);
  // Only now: a view that failed gets another try with the next status.
  drawn[view.name] = fingerprint;
}

function empty(view: StatusView): void {
  if (!view.clear || drawn[view.name] === OFFLINE) return;
  view.clear();
  drawn[view.name] = OFFLINE;
}
