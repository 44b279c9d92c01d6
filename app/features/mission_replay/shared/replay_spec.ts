/** What a replay has to bring about: the game says it when it takes a run up, and a bookmark keeps it. */

export interface Place {
  x: number;
  y: number;
  z: number;
}

/** What becomes of the fog on the character's map. */
export const fogModes = ["leave", "clear", "restore"] as const;

export type FogMode = (typeof fogModes)[number];

/** The point of a mission from which it goes on. */
export interface ReplaySection {
  /** The map's name, in any case. */
  world: string;
  /** 0 is the mission's beginning. */
  checkpoint: number;
  /** "native" is the game's own respawn station. */
  placement: "native" | "waypoint" | "exact";
  location?: Place;
  /** Given when the character must be seen to arrive there. */
  station_location?: Place;
  /** The names of the objectives that are open there. */
  initial_objectives?: string[];
  /** Objectives that the game forgets when the character comes from another map: the save is edited once more there. */
  restore_active_objectives?: string[];
  /** The character is loaded anew after it was placed for the first time. */
  refresh_after_load?: boolean;
  /** The respawn station may take the place of a waypoint that can't be reached. */
  native_station_fallback?: boolean;
}

export interface ReplaySpec {
  kind: "selection" | "bookmark";
  mission: string;
  title: string;
  /** Of a bookmark's `snapshot`. */
  snapshot_sha256?: string;
  section: ReplaySection;
  /** Travel, though the character may stand on the right map already. */
  force_travel?: boolean;
  fog_mode?: FogMode;
  /** What the save of a bookmark's character held of missions and places. */
  bookmark_snapshot?: string;
}
