/**
 * The lobby's form, a row for each of its fields. A row says what the field shows of a selection, whoever has written
 * that: an older version, or the game. Undefined leaves the field as it stands.
 */

import { numberOf } from "../../../shared/loose_values.ts";
import { type AfkLobbySelection, type AmountName, amounts, type BoostName, boosts } from "../shared/index.ts";

export type Loose = Readonly<Record<string, unknown>>;
export type Shown = boolean | string | undefined;
type Row = (value: unknown, selection: Loose) => Shown;

const isTicked: Row = (value) => value === true;
const textIn: Row = (value) => (typeof value === "string" ? value : undefined);
/** Nothing and 0 make no sense there. */
const numberOr =
  (usual: number): Row =>
  (value) =>
    String(numberOf(value) || usual);

/** Older selections had their codes in lists. */
const codesIn =
  (list: string): Row =>
  (value, { [list]: codes }) =>
    textIn(value, {}) ?? (Array.isArray(codes) ? codes.join("\n") : undefined);

const ticks = Object.fromEntries(boosts.map(({ name }) => [name, isTicked])) as Record<BoostName, Row>;
const numbers = Object.fromEntries(
  amounts.map(({ name, most }): [string, Row] => [name, (value) => String(value ?? most)]),
) as Record<AmountName, Row>;

/** In the order in which the game is sent them. */
export const fields: Readonly<Record<keyof AfkLobbySelection, Row>> = {
  ...ticks,
  ...numbers,
  god_mode: isTicked,
  auto_accept: (value) => value !== false,
  auto_kick: isTicked,
  kick_delay_minutes: (value) => String(value ?? 0),
  kick_exempt_names: (value) => textIn(value, {}) ?? "",
  cleanup_rewards: isTicked,
  loot_mode: (value) => (value === "random70" ? value : "all"),
  random_count: numberOr(70),
  serial_override_level: isTicked,
  serial_level: numberOr(70),
  guaranteed_codes: (...said) => codesIn("guaranteed_serials")(...said) ?? "",
  codes: codesIn("serials"),
};

interface Control {
  type: string;
  value: string;
  checked?: boolean;
}

/** Only the delay tells a field that is empty from a 0: the player may not have thought of it yet. */
export function readValue(name: string, { type, value, checked }: Control): boolean | number | string {
  if (type === "checkbox") return checked === true;
  const isNumber = type === "number" && !(name === "kick_delay_minutes" && value === "");
  return isNumber ? Number(value) : value;
}
