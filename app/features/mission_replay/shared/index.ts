export * from "./phases.ts";
export * from "./replay_spec.ts";
export type * from "./save_replay.ts";
