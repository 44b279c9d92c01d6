/** The mission state to which a replay takes a character: the game gives it, or a bookmark holds it. */

export interface Place {
  x: number;
  y: number;
  z: number;
}

export const FOG_MODES = ["leave", "clear", "restore"] as const;
export type FogMode = (typeof FOG_MODES)[number];

export interface ReplaySection {
  /** The map's name. The game tells its own in lower case, so compare them that way. */
  world: string;
  /** How far into the mission; 0 is its beginning. */
  checkpoint: number;
  /** Where the character is put: at the game's spawn station, at the section's first waypoint, or where he stood. */
  placement: "native" | "waypoint" | "exact";
  location?: Place;
  /** When the arrival is checked at a respawn station. */
  station_location?: Place;
  /** The names of the objectives that are open there. */
  initial_objectives?: string[];
  /** Objectives that the game forgets when the character comes from another map. */
  restore_active_objectives?: string[];
  /** The character is loaded once more after he was first put there. */
  refresh_after_load?: boolean;
  /** The spawn station will do when the waypoint can't be reached. */
  native_station_fallback?: boolean;
}

export interface ReplaySpec {
  kind: "selection" | "bookmark";
  mission: string;
  title: string;
  section: ReplaySection;
  /** Of a bookmark's snapshot. */
  snapshot_sha256?: string;

  /** Travel also when the character stands on the mission's map already. */
  force_travel?: boolean;
  /** What becomes of the fog over the character's maps: it stays, is cleared away, or covers them all again. */
  fog_mode?: FogMode;
  /** The mission state that the bookmark keeps, as the save has it. */
  bookmark_snapshot?: string;
}
