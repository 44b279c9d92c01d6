export * from "./game_setup.ts";
export * from "./sdk_log.ts";
export * from "./sdk_stack.ts";
