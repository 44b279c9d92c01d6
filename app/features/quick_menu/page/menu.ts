/** The in-game Quick Menu as the game tells of it, and what its slots are called. */

import type { Payload } from "../../../page/game/bridge_action.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

export const LONGEST_LABEL = 48;

export interface Slot {
  action: string;
  /** "basic" and "custom" say which label it has; "alias1" is the second of the command's other names. */
  label_mode?: string;
  custom_label?: string;
  /** The slot runs its command with this. */
  payload?: Payload;
}

export interface MenuLayout {
  pages?: ((Slot | null)[] | null)[];
  /** The page that the game shows. */
  page?: number;
  /** The modules of the panel in the game. */
  chrome?: Record<string, unknown>;
  [setting: string]: unknown;
}

interface Command {
  basic?: string;
  aliases?: string[];
  assignable?: boolean;
}

export interface Menu {
  revision?: number;
  layout: MenuLayout;
  catalog?: Record<string, Command>;
  assignable_actions?: string[];
  limits?: { max_pages?: number; slots_per_page?: number; grid_cols?: number };
}

const limit = (value: unknown, usual: number): number => Math.max(1, Number(value) || usual);

export function limitsOf({ limits }: Menu) {
  const { max_pages, slots_per_page, grid_cols } = recordOf(limits);
  return {
    maxPages: limit(max_pages, 5),
    slotsPerPage: limit(slots_per_page, 21),
    gridCols: limit(grid_cols, 3),
  };
}

/** Empty ones at the end may be missing in what the game tells. */
export function slotsOf(menu: Menu, page: number): (Slot | null)[] {
  const slots = menu.layout.pages?.[page] ?? [];
  return Array.from({ length: limitsOf(menu).slotsPerPage }, (_, at) => slots[at] ?? null);
}

export function labelOf({ catalog }: Menu, slot: Slot): string {
  const { action, custom_label } = slot;
  const mode = textOf(slot.label_mode);
  const command = catalog?.[action];
  const alias = mode.startsWith("alias") && command?.aliases?.[Number.parseInt(mode.slice(5), 10) || 0];
  return (mode === "custom" && textOf(custom_label)) || alias || command?.basic || action || "Assigned";
}

/** The game's own names for these say too little, or promise what nobody can check. */
const CLEARER_NAMES: Readonly<Record<string, string>> = {
  devperk_5: "Game Ammo Toggle (state unverified)",
  devperk_6: "Game Demigod Toggle (state unverified)",
  farming_all_off: "Turn Off All Gameplay Toggles",
};

/** Calls the commands as the page does. */
export function withClearNames(menu: Menu, toggleName: (feature: string) => string | undefined): Menu {
  if (!menu.catalog) return menu;
  const nameOf = (action: string): string | undefined => {
    const [, feature = "", state] = /^farming_(.+)_(on|off)$/.exec(action) ?? [];
    const toggle = toggleName(feature);
    return CLEARER_NAMES[action] ?? (toggle && `${toggle} ${state === "on" ? "On" : "Off"}`);
  };
  const catalog = Object.entries(menu.catalog).map(([action, command]) => {
    const basic = nameOf(action) ?? recordOf(command).basic;
    return [action, { ...command, ...(basic && { basic }) }];
  });
  return { ...menu, catalog: Object.fromEntries(catalog) };
}

/** A command as the game remembers it. */
export interface RecordedCommand {
  action?: string;
  label?: string;
  payload?: Payload;
}
