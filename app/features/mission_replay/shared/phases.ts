/** In the order of a run, which may leave some out. */
export const runPhases = [
  ...(["starting", "open_other", "auto_other_0", "await_other", "locating"] as const),
  ...(["open_original", "auto_original_0", "await_original", "travel", "travel_wait"] as const),
  ...(["station_wait", "station_placement_wait", "boundary_wait"] as const),
  ...(["placement_initial_gate", "place_initial", "placement_initial_wait", "refresh"] as const),
  ...(["open_other_refresh", "auto_other_1", "await_other_refresh"] as const),
  ...(["open_original_refresh", "auto_original_1", "await_original_refresh"] as const),
  ...(["boundary_refresh_wait", "placement_final_gate", "place_final", "placement_final_wait"] as const),
  ...(["track", "encounter_wait", "ready"] as const),
] as const;

export type Phase =
  (typeof runPhases)[number] | "uncertain" | "stopped" | "failed" | "restored" | "interrupted";
