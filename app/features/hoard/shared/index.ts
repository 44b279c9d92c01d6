export * from "./enemy_actor_filter.ts";
export * from "./hoard_favorites.ts";
export * from "./hoard_plan.ts";
export * from "./hoard_wave.ts";
