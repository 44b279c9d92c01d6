/** Characters that the practice game loads from their saves, and writes back: the host plays one of them. */

import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { isCharacterSave } from "../../app/features/mission_replay/host/save_access.ts";
import { decryptSave, encryptSave } from "../../app/features/save_files/host/index.ts";
import { messageOf } from "../../app/shared/errors.ts";
import { type CharacterSave, type MissionRecord, saveOfText, textOfSave } from "../character_save.ts";
import type { Feature, SaveFolder, Setup } from "../feature.ts";
import { type KnownMission, knownMissions } from "./mission_data.ts";
import type { MissionState } from "./missions.ts";

interface PlayedCharacter {
  /** As the game's loader names it: "C_1" for "1.sav". */
  slot: string;
  /**
   * `autosave` writes the current missions into this object before turning it into text.
   */
  save: CharacterSave;
  /** As it is on the disk. */
  text: string;
}

const LOADING_MS = 800;
const AUTOSAVE_MS = 5000;

const start = ({ saves }: Setup) => ({
  character_saves: saves,
  /** None while another one is being loaded. */
  character: undefined as PlayedCharacter | undefined,
  loading: saves && { slot: "C_1", until: 0 },
  /** Why there is none. */
  character_problem: saves ? "" : "This game has no characters.",
  next_autosave: 0,
});

export type CharacterState = MissionState & ReturnType<typeof start>;

/**
 * Drops the "C_" of the slot: "C_1" becomes "1.sav" in the folder.
 */
const fileOf = ({ folder }: SaveFolder, slot: string): string => join(folder, `${slot.slice(2)}.sav`);

/** The game's own form of it: the saves' has hyphens or capitals. */
export const guidOf = ({ save }: PlayedCharacter): string =>
  save.state.char_guid.replaceAll("-", "").toLowerCase();

/**
 * Reads the folder on each call, so files added meanwhile are found. The order is that of text:
 * "C_10" comes before "C_2".
 */
export const slotsIn = ({ character_saves: saves }: CharacterState): string[] =>
  (saves ? readdirSync(saves.folder) : [])
    .filter(isCharacterSave)
    .map((name) => `C_${name.slice(0, -4)}`)
    .sort();

/**
 * Throws if the file can't be read or decrypted; `catchUp` turns that into `character_problem`.
 */
function readCharacter(saves: SaveFolder, slot: string): PlayedCharacter {
  const text = new TextDecoder().decode(decryptSave(readFileSync(fileOf(saves, slot)), saves.account));
  return { slot, text, save: saveOfText(text) };
}

/**
 * Taken from the file on the disk, not from the character in play, so each call decrypts a save.
 */
export const guidIn = ({ character_saves: saves }: CharacterState, slot: string): string =>
  saves ? guidOf(readCharacter(saves, slot)) : "";

/**
 * With 1 of 3 objectives done the record is active, at checkpoint 1, and lists just the second
 * objective. With 3 done it is completed and the list is empty.
 */
const recordOf = ({ objectives }: KnownMission, done: number): MissionRecord => ({
  status: done < objectives.length ? "Active" : "Completed",
  checkpoint: done,
  objectives: objectives.slice(done, done + 1),
});

export const recordsOf = (progress: ReadonlyMap<string, number>): Record<string, MissionRecord> =>
  Object.fromEntries(
    knownMissions.flatMap((mission) => {
      const done = progress.get(mission.name);
      // Compared with undefined because 0 is a valid value: a mission that has begun with nothing
      // done still gets a record.
      return done === undefined ? [] : [[mission.name, recordOf(mission, done)]];
    }),
  );

/** A record that contradicts itself is forgotten, as the game does it. */
const progressIn = (records: Readonly<Record<string, MissionRecord>>): Map<string, number> =>
  new Map(
    knownMissions.flatMap((mission): [string, number][] => {
      const record = records[mission.name];
      // Compares the listed objectives with those that the checkpoint implies, as text. A record
      // at checkpoint 1 that still lists the first objective is dropped.
      const isSound =
        record && String(record.objectives) === String(recordOf(mission, record.checkpoint).objectives);
      return isSound ? [[mission.name, record.checkpoint]] : [];
    }),
  );

function play(state: CharacterState, character: PlayedCharacter): void {
  const { records, tracked } = character.save.missions;
  state.character = character;
  // Replaces the whole map, so no progress of the previous character is carried over.
  state.missions.progress = progressIn(records);
  state.missions.tracked.current = tracked;
}

export function autosave({ character_saves: saves, character, missions }: CharacterState): void {
  // While a character is being loaded there is none here, so nothing is written.
  if (!saves || !character) return;
  const { save, slot } = character;
  save.missions.tracked = missions.tracked.current;
  save.missions.records = recordsOf(missions.progress);
  const text = textOfSave(save);
  // The file is written only if the text has changed since it was loaded or last saved.
  if (text === character.text) return;
  character.text = text;
  writeFileSync(fileOf(saves, slot), encryptSave(text, saves.account));
}

/** The one that is played is saved and leaves the game; `wait` is how long the player takes to choose. */
export function loadCharacter(state: CharacterState, slot: string | undefined, now: number, wait = 0): void {
  const { character_saves: saves } = state;
  // Tested before anything changes, so a wrong slot leaves the present character in play.
  if (!saves || !slot || !slotsIn(state).includes(slot)) throw new Error("There is no such character.");
  // Has to come before the character is cleared, since `autosave` does nothing without one and his
  // latest progress would be lost.
  autosave(state);
  state.character = undefined;
  state.character_problem = "Another character is being loaded.";
  // `catchUp` loads him once this time has come: with a wait of 2000 that is 2800 ms from now.
  state.loading = { slot, until: now + wait + LOADING_MS };
}

export const characterSaves = {
  start,
  actions: {},

  catchUp(state, now) {
    const { character_saves: saves, loading } = state;
    if (saves && loading && loading.until <= now) {
      // Cleared before the attempt, so a save that fails is not tried again on each call; the
      // reason stays in `character_problem`.
      state.loading = undefined;
      try {
        play(state, readCharacter(saves, loading.slot));
      } catch (error) {
        state.character_problem = `${loading.slot} can't be loaded: ${messageOf(error)}`;
      }
    }
    if (state.next_autosave <= now) {
      // Counted from this call, so a long pause is followed by one save, not by one for each
      // interval missed.
      state.next_autosave = now + AUTOSAVE_MS;
      autosave(state);
    }
  },
} satisfies Feature<CharacterState>;
