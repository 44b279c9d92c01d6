/** What the page says of the gameplay toggles, out of what the game tells of them. */

import type { Kind } from "../../../page/lines.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { type GameplayToggle, toggleOf } from "./toggle_table.ts";

type Told = Record<string, unknown>;

/** Each is translated by itself. */
export interface NotePart {
  text: string;
  kind?: Kind;
  /** A name or the game's own words: the same in every language. */
  isData?: true;
}

export interface ShownToggle {
  isOn: boolean;
  note: NotePart[];
}

const isOn = (told: Told): boolean => told.enabled === true;

/** What the game tells of the toggle for each of these players; one whom it does not know has it off. */
const targetsOf = (told: Told, players: readonly RosterPlayer[]): Told[] =>
  players.map(
    ({ index, name }) =>
      // People change slots, and two may have the same name.
      recordsOf(told.targets).findLast((target) => target.label === name && target.index === index) ?? {},
  );

function noteOn(targets: readonly Told[], players: readonly RosterPlayer[]): NotePart {
  const [player] = players;
  if (!player) return { text: "Choose a loaded target" };
  if (players.length === 1) return { text: player.name, isData: true };
  return { text: `${targets.filter(isOn).length}/${players.length} ON` };
}

/** The toggle as it is for the players whom the next click reaches. */
export function shownToggle(
  { isGlobal }: GameplayToggle,
  told: Told,
  knowsPlayers: boolean,
  players: readonly RosterPlayer[],
): ShownToggle {
  if (isGlobal) return describe(told, isOn(told), [{ text: "Whole lobby" }], textOf(told.error));
  if (!knowsPlayers) return describe(told, isOn(told), [], textOf(told.error));
  const targets = targetsOf(told, players);
  const errors = players.map(({ name }, at) => [name, textOf(targets[at]?.error)] as const);
  return describe(
    targets.length === 1 ? { ...told, ...targets[0] } : told,
    targets.length > 0 && targets.every(isOn),
    [noteOn(targets, players)],
    errors
      .filter(([, error]) => error)
      .map(([name, error]) => `${name}: ${error}`)
      .join("; "),
  );
}

function describe(told: Told, isOn: boolean, whom: NotePart[], error: string): ShownToggle {
  const { actual_locked: locked, actual_invulnerable: invulnerable } = told;
  const native = recordOf(told.native);
  const note: NotePart[] = [isOn ? { text: "ON", kind: "ok" } : { text: "OFF" }, ...whom];
  if (typeof locked === "boolean") note.push({ text: `game lock ${locked ? "ON" : "OFF"}` });
  if (typeof invulnerable === "boolean") {
    note.push({ text: `damage ${invulnerable ? "BLOCKED" : "ENABLED"}` });
  }
  if (native.owned && !native.active) note.push({ text: "RESTORE NEEDS ATTENTION", kind: "warning" });
  if (error) note.push({ text: error, kind: "warning", isData: true });
  return { isOn, note };
}

/** How all toggles are doing, whomever the next click reaches; null stands for no game. */
export function summaryOf(lab: Told | null): { text: string; kind: Kind } {
  if (!lab) return { text: "Waiting for the game connection.", kind: "" };
  if (!isRecord(lab.features)) {
    return {
      text: "Controls are shown below. Connect to a supported SDK build to enable them.",
      kind: "warning",
    };
  }
  const features = Object.entries(lab.features).map(([feature, told]) => [feature, recordOf(told)] as const);
  const errors = features.flatMap(([feature, told]) => {
    const label = toggleOf(feature)?.label ?? feature;
    const failures = recordsOf(told.targets).map(
      (target) => [`${label} (${textOf(target.label)})`, textOf(target.error)] as const,
    );
    return [[label, textOf(told.error)] as const, ...failures]
      .filter(([, error]) => error)
      .map(([who, error]) => `${who}: ${error}`);
  });
  const count = features.filter(([, told]) => isOn(told)).length;
  const ready = `Gameplay controls ready · ${count} active across the lobby.`;
  return errors.length
    ? { text: `${ready} Errors: ${[...new Set(errors)].join("; ")}`, kind: "warning" }
    : { text: ready, kind: "ok" };
}
