/** What the editor's page asks of the host. Files travel as Base64; nobody names a path. */

import type { BridgeStatus } from "../../../shared/bridge.ts";
import type { ItemKind, KindPart } from "../../item_resolver/shared/index.ts";

/** An answer, or why there is none. */
export type EditorAnswer<Answer> = ({ success: true } & Answer) | EditorRefusal;

export interface EditorRefusal {
  success: false;
  error: string;
  /** Another account may open the save. */
  needs_account?: boolean;
}

/** A save as it was read. Its name tells the encrypted ones from those in plain text. */
export interface SaveFile {
  name: string;
  data: string;
  /** Whose it is; plain text belongs to nobody. */
  account: string;
}

/** An item, and what is known of it without the game. */
export interface EditorItem {
  code: string;
  /** The code written out; empty for one that can't be read. */
  text: string;
  level: number;
  name: string;
  rarity: string;
  /** Such as "Vladof SMG". */
  type: string;
  /** Why the code can't be read. */
  problem: string;
}

/** Where something stands in a save: the names above it, and places in lists. */
export type SavePath = (string | number)[];

interface SaveList {
  path: SavePath;
  slots: { slot: string | number; code: string }[];
}

export interface Character {
  /** Empty for a profile, which has none. */
  name: string;
  levels: { type: string; level: number }[];
}

export interface OpenedSave {
  character: Character;
  lists: SaveList[];
  /** Every code of the lists once. */
  items: EditorItem[];
}

/** Only what changes; all else in the save stays as the game wrote it. */
export interface SaveChanges {
  name?: string;
  levels?: Character["levels"];
  /** Another code for an item, or none to take it away. It is looked for by its present code. */
  items?: { path: SavePath; slot: string | number; was: string; code: string | null }[];
  added?: { path: SavePath; code: string }[];
}

/** The commands of the route "/api.php". */
export interface EditorApi {
  open_save: { ask: { save: SaveFile }; answer: OpenedSave };
  /** `name` is the one under which it will be stored: ".sav" makes it a save that the game can load. */
  change_save: { ask: { save: SaveFile; changes: SaveChanges; name: string }; answer: { data: string } };
  /** Items as codes or written out, as a list or as a player pastes them; with a level, they get that one. */
  read_items: { ask: { items: string | readonly string[]; level?: number }; answer: { items: EditorItem[] } };
}

/** The route "/LegitItems/nexus_data_proxy.php": all kinds, or with "?kind=13" the parts of one. */
export interface ItemData {
  kinds: ItemKind[];
  parts: KindPart[];
}

/** Whom the game's commands reach without one player being named first. */
export type DeliveryTarget = "all" | "local" | "nonhost";

/** The route "/zorv/status". The game's own words tell how far it is with what it was sent. */
export interface DeliveryStatus extends Pick<BridgeStatus, "serial_delivery" | "queue"> {
  connected: boolean;
  /** Also while it loads a map, and says nothing. */
  running: boolean;
  players: string[];
  /** All but the player himself. */
  guests: string[];
  /** The last one that was chosen. */
  target: DeliveryTarget;
}

/** The route "/zorv/deliver". */
export interface DeliveryOrder {
  codes: readonly string[];
  target: DeliveryTarget;
}
