import type { ActionReply, BridgeStatus } from "../app/shared/bridge.ts";

/** One account's saves. */
export interface SaveFolder {
  folder: string;
  account: string;
}

export type Payload = Readonly<Record<string, unknown>>;

/** Refuses by throwing what it has to say; any reply is a success. `now` is in milliseconds. */
export type Action<State> = (state: State, payload: Payload, now: number) => ActionReply;

export interface Setup {
  /** The players' names, the host first. */
  party: readonly string[];
  /** The names of all commands, whichever feature has them. */
  commands: readonly string[];
  /** The characters that the host can play. */
  saves?: SaveFolder | undefined;
}

/** What a feature brings into the practice game. `State` is what it remembers, and what it uses of others. */
export interface Feature<State> {
  /** What it remembers, as a game begins. */
  start?: (setup: Setup) => Partial<State>;
  actions: Readonly<Record<string, Action<State>>>;
  /** Its members of the status. */
  status?: (state: State, now: number) => Partial<BridgeStatus>;
  /** Does what was due by `now`: before a command runs, and before a status is told. */
  catchUp?: (state: State, now: number) => void;
}

/** One record with all that these features remember. */
export type RememberedBy<Features> = (
  Features extends { start: (setup: Setup) => infer Part }
    ? (part: Part) => void
    : never
) extends (all: infer All) => void
  ? All
  : never;
