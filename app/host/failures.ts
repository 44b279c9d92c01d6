import type { BridgeListener } from "./bridge/bridge_requests.ts";

/** Hears of what goes wrong anywhere, and of the players whose names must not be told with it. */
interface FailureListener extends BridgeListener {
  /** The text is the error's stack, where it has one. */
  desktopFailure(kind: string, text: string): unknown;
}

/** Things may go wrong before there is anybody to hear of them. */
export function createFailures() {
  let listener: FailureListener | undefined;
  return {
    hearWith(heard: FailureListener): void {
      listener = heard;
    },
    players: (names) => listener?.players(names),
    commandFailure: (failure) => listener?.commandFailure(failure),
    desktopFailure: (kind, text) => listener?.desktopFailure(kind, text),
  } satisfies FailureListener & { hearWith(heard: FailureListener): void };
}
