/** The last command in a player's words: the game repeats it as it was sent, with item codes and all settings. */

import { humanActionLabel } from "../../../page/actions/action_label.ts";
import { pins } from "../../../page/actions/pins.ts";
import { countedItems, grouped } from "../../../page/controls/lines.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { RecordedCommand } from "./menu.ts";

/** Where the game's name for it says less than the page's. */
const DEEDS: Readonly<Record<string, string>> = {
  give_serial_local: "Give to me",
  give_serial_selected: "Give to Named Player",
  give_serial_all: "Give to all players",
  give_serial_nonhost: "Give to other players",
  spawn_itempool: "Spawn",
  spawn_itempool_all: "Spawn",
  dev_spawner_spawnai: "Spawn",
  dev_spawner_spawn: "Spawn",
  travel_to_map: "Travel",
  travel_to_station: "Travel",
};

const asListed = (value: string): string => {
  const option = document.querySelector(`option[value="${CSS.escape(value)}"]`);
  return option ? originalText(option) : "";
};

/** What players choose for a command: these have words of their own. */
const CHOICES: Readonly<Record<string, (value: string) => string>> = {
  serial_text: (codes) => countedItems(codes.split("\n").filter((code) => code.trim()).length),
  currency_kind: asListed,
  amount: (amount) => grouped(Number(amount)),
  xp_track: asListed,
  level: String,
  // In quotes, "Home" is his place, and not a word of the page that is translated.
  bookmark_name: (name) => `“${name}”`,
};

const MOST_VALUES = 4;
const LONGEST_VALUE = 28;

/** What else a slot would keep of it, as the game has it. */
export function describeValues({ payload }: RecordedCommand): string {
  const values = Object.entries(recordOf(payload)).filter(([name]) => !Object.hasOwn(CHOICES, name));
  const told = values
    .slice(0, MOST_VALUES)
    .map(([name, value]) => [name, typeof value === "string" ? value : JSON.stringify(value)] as const)
    .map(([name, value]) => `${name}=${value.slice(0, LONGEST_VALUE)}`);
  return told.join(", ") + (values.length > MOST_VALUES ? ", …" : "");
}

/** As its slot would be called. What the page has no name for yet would be one of the game's files. */
function slotLabelOf(action: string, payload: Payload): string {
  const pin = [...pins.values()].find((pin) => pin.action === action && pin.slotLabel);
  const label = pin?.slotLabel?.(payload) ?? "";
  return label.includes("_") ? "" : label;
}

export function describeCommand(command: RecordedCommand, none: string): string {
  const { action, label, payload } = command;
  if (!action) return none;
  const values = recordOf(payload);
  const deed = DEEDS[action];
  const slotLabel = slotLabelOf(action, values);
  if (slotLabel) return deed ? `${deed}: ${slotLabel}` : slotLabel;
  const choices = Object.entries(values).map(([name, value]) => CHOICES[name]?.(String(value)));
  const chosen = choices.filter(Boolean).join(", ");
  const name = (chosen && deed) || label || humanActionLabel(action);
  return chosen ? `${name}: ${chosen}` : name;
}
