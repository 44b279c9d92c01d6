/**
 * A character's save as text: YAML, two blanks for each step. The real game's form isn't known here, so this one stands
 * in its place; `app/python/mission_save_replay.py` and the import of items read it.
 */

import { dump, load } from "js-yaml";

export interface CharacterSave {
  state: {
    /** 32 hex digits, with or without hyphens. */
    char_guid: string;
    char_name: string;
    experience: { type: string; level: number }[];
    inventory: object;
    lostloot: object;
  };
  /** All that is told of missions, which a bookmark keeps as a whole. */
  missions: {
    /** The one on the HUD. */
    tracked: string;
    /** By the mission's name; only those that were ever begun. */
    records: Record<string, MissionRecord>;
    /** What missions have changed in the world, by its map. */
    world_state: Record<string, string[]>;
  };
  /** By map, a digit for every four places: which of them the character has seen. */
  map_fog: Record<string, string>;
}

export interface MissionRecord {
  status: "Active" | "Completed";
  /** How far it is; 0 is its beginning. */
  checkpoint: number;
  /** The open ones. */
  objectives: string[];
}

/** The same save gives the same text, also after it was read again. */
export const textOfSave = (save: CharacterSave): string => dump(save, { lineWidth: -1, noRefs: true });

export const saveOfText = (text: string): CharacterSave => load(text) as CharacterSave;
