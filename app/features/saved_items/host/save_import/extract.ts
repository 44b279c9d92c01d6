import { FAILSAFE_SCHEMA, load, realMapTag, seqTag, strTag } from "js-yaml";
import { messageOf } from "../../../../shared/errors.ts";
import { isItemSerial } from "../../../../shared/item_serial.ts";
import { textOf } from "../../../../shared/loose_values.ts";
import { LONGEST_FOLDER } from "../../shared/folder_names.ts";
import type { SaveItemsSummary } from "../../shared/save_import.ts";

export interface SaveItemsPreview extends SaveItemsSummary {
  /** The backpack's first. */
  items: { serial: string; section: string; name: string }[];
}

const MOST_PLACES = 500_000;
const DEEPEST_PLACE = 30;

/** Every value stays a text. The game's own tags say nothing of items, so what they mark is read as if they weren't there. */
const SAVE_SCHEMA = FAILSAFE_SCHEMA.withTags(
  realMapTag,
  [strTag, seqTag, realMapTag].map((tag) => ({ ...tag, tagName: "!", matchByTagPrefix: true })),
);

function readYaml(text: string): unknown {
  try {
    return load(text, { schema: SAVE_SCHEMA });
  } catch (error) {
    // The lines after the first one show a piece of the file.
    throw new Error(messageOf(error).split("\n")[0]);
  }
}

/** What stands in the save under these names, one inside the other. */
const at = (save: unknown, ...names: string[]): unknown =>
  names.reduce((place, name) => (place instanceof Map ? place.get(name) : undefined), save);

/** Reads the backpack and what the character wears out of a save's text. Lost loot is not touched. */
export function extract(text: string): SaveItemsPreview {
  const state = at(readYaml(text), "state");
  const inventory = at(state, "inventory");
  if (!(inventory instanceof Map)) {
    throw new Error("Choose a character save containing inventory, not a profile save.");
  }
  const codesIn = codeFinder();
  const sections = {
    Backpack: codesIn(at(inventory, "items", "backpack")),
    Equipped: codesIn(at(inventory, "equipped_inventory", "equipped")),
  };
  const items = Object.entries(sections).flatMap(([section, codes]) =>
    codes.map((serial, place) => ({ serial, section, name: `${section} item ${place + 1}` })),
  );
  if (!items.length) throw new Error("No backpack or equipped item codes were found.");

  const name = textOf(at(state, "char_name")) || "Character";
  const experience = at(state, "experience");
  const own = Array.isArray(experience) && experience.find((entry) => at(entry, "type") === "Character");
  const level = textOf(at(own, "level"));
  return {
    name,
    level,
    suggestedFolder: [name, level && `Level ${level}`].filter(Boolean).join(" - ").slice(0, LONGEST_FOLDER),
    backpack: sections.Backpack.length,
    equipped: sections.Equipped.length,
    items,
  };
}

/** Aliases can make a small file endless, so all that it reads counts together. */
function codeFinder(): (section: unknown) => string[] {
  let places = 0;
  return (section) => {
    const codes: string[] = [];
    const read = (place: unknown, depth: number): void => {
      if (!(place instanceof Map || Array.isArray(place))) return;
      if (++places > MOST_PLACES || depth > DEEPEST_PLACE) throw new Error("Invalid inventory structure.");
      for (const [key, value] of place.entries()) {
        if (key === "serial" && typeof value === "string") take(value);
        else read(value, depth + 1);
      }
    };
    const take = (serial: string): void => {
      if (!serial) return;
      if (!isItemSerial(serial)) {
        throw new Error("An inventory entry has an invalid item code. Nothing was imported.");
      }
      codes.push(serial);
    };
    read(section, 0);
    return codes;
  };
}
