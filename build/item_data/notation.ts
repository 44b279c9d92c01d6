/** How the game's dumps write things. */

import { createHash } from "node:crypto";

export type Row = Record<string, unknown>;

/** A dump may hold several tables. Each of their rows has an entry, in which there may be parts beside it. */
export const dump = (tables: Record<string, readonly Row[]>): Row =>
  mapped(tables, (entries) => ({ records: [{ entries }] }));

export const rows = (table: Record<string, unknown>): Row[] =>
  Object.entries(table).map(([key, row]) => ({ [key]: row }));

export const mapped = <Value>(
  table: Record<string, Value>,
  make: (value: Value, key: string) => unknown,
): Row => Object.fromEntries(Object.entries(table).map(([key, value]) => [key, make(value, key)]));

/** Points to a row of another table. */
export const to = (kind: string, id: string): string => `${kind}'${id}'`;

export const attribute = (name: string): Row => ({ attribute: to("attribute", name) });

export const gameClass = (name: string): string => `Class'/Script/Oak.${name}'`;

export const picture = (path: string): string =>
  `Texture2D'/Game/uiresources/_shared/assets/${path}.${path.split("/").at(-1)}'`;

/** A text that players read, after the key of its translations. */
export const shown = (text: string): string =>
  `NS,${createHash("md5").update(text).digest("hex").toUpperCase()},${text}`;
