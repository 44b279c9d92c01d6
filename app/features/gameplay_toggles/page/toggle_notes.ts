/** What the page says of the gameplay toggles, out of what the game tells of them. */

import type { Kind } from "../../../page/controls/lines.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { ME, partyState, playerLabel, playerValue, spokenLabel } from "../../party/page/index.ts";
import { type GameplayToggle, toggleOf } from "./toggle_table.ts";

type Told = Record<string, unknown>;

/** Each is translated by itself. */
export interface NotePart {
  text: string;
  kind?: Kind;
  /** A name or the game's own words: the same in every language. */
  isData?: true;
}

interface ShownToggle {
  /** The game has this toggle. */
  isKnown: boolean;
  isOn: boolean;
  /** Neither, where some of several players have it on. */
  isOff: boolean;
  note: NotePart[];
  tooltip: string;
}

const isOn = (told: Told): boolean => told.enabled === true;

/** None unless something is wrong. */
function failuresOf(who: string, told: Told): string[] {
  const error = textOf(told.error);
  return error ? [`${who}: ${error}`] : [];
}

/** The toggle as it is for these players together, and who they are. One whom the game leaves out has it off. */
function stateFor(players: readonly RosterPlayer[], told: Told): { state: Told; whom: NotePart } {
  const targets = players.map(
    ({ index, name }) =>
      // People change slots, and two may have the same name.
      recordsOf(told.targets).findLast((target) => target.label === name && target.index === index) ?? {},
  );
  const [player, ...others] = players;
  const state = {
    ...told,
    ...(others.length ? {} : targets[0]),
    enabled: targets.length > 0 && targets.every(isOn),
    isOff: targets.length > 0 && !targets.some(isOn),
    error: players
      .flatMap((player, at) => failuresOf(spokenLabel(playerValue(player)), targets[at] ?? {}))
      .join("; "),
  };
  if (!player) return { state, whom: { text: "Choose a loaded target" } };
  const count = `${targets.filter(isOn).length}/${players.length} ON`;
  return { state, whom: others.length ? { text: count } : whomOf(player) };
}

function whomOf(player: RosterPlayer): NotePart {
  const text = playerLabel(player, partyState);
  return text === ME ? { text } : { text, isData: true };
}

function noteOf(state: Told, whom?: NotePart): NotePart[] {
  const { actual_locked: locked, actual_invulnerable: invulnerable } = state;
  const native = recordOf(state.native);
  const error = textOf(state.error);
  const note: NotePart[] = [isOn(state) ? { text: "ON", kind: "ok" } : { text: "OFF" }];
  if (whom) note.push(whom);
  if (typeof locked === "boolean") note.push({ text: `game lock ${locked ? "ON" : "OFF"}` });
  if (typeof invulnerable === "boolean") {
    note.push({ text: `damage ${invulnerable ? "BLOCKED" : "ENABLED"}` });
  }
  if (native.owned && !native.active) note.push({ text: "RESTORE NEEDS ATTENTION", kind: "warning" });
  if (error) note.push({ text: error, kind: "warning", isData: true });
  return note;
}

/** The toggle for the players whom the next click reaches. */
export function shownToggle(
  { feature, hint = "", isGlobal }: GameplayToggle,
  lab: Told,
  players: readonly RosterPlayer[],
): ShownToggle {
  const told = recordOf(lab.features)[feature];
  if (!isRecord(told)) {
    const text = isRecord(lab.features)
      ? "Unavailable in the connected SDK build"
      : "Connect to the game to use this control";
    return { isKnown: false, isOn: false, isOff: false, note: [{ text }], tooltip: hint };
  }
  const shown = (state: Told, whom?: NotePart): ShownToggle => ({
    isKnown: true,
    isOn: isOn(state),
    isOff: state.isOff !== false && !isOn(state),
    note: noteOf(state, whom),
    tooltip: hint || textOf(told.scope),
  });
  if (isGlobal) return shown(told, { text: "Whole lobby" });
  // An older game has each toggle on or off for everybody.
  if (lab.player_targeting !== true) return shown(told);
  const { state, whom } = stateFor(players, told);
  return shown(state, whom);
}

/** How all toggles are doing, whomever the next click reaches. */
export function summaryOf(lab: Told): { text: string; kind: Kind } {
  if (!isRecord(lab.features)) {
    return {
      text: "Controls are shown below. Connect to a supported SDK build to enable them.",
      kind: "warning",
    };
  }
  const features = Object.entries(lab.features).map(([feature, told]) => [feature, recordOf(told)] as const);
  const errors = features.flatMap(([feature, told]) => {
    const label = toggleOf(feature)?.label ?? feature;
    const targets = recordsOf(told.targets);
    return [
      ...failuresOf(label, told),
      ...targets.flatMap((target) => {
        const who = playerValue({ index: target.index, name: target.label });
        return failuresOf(`${label} (${spokenLabel(who)})`, target);
      }),
    ];
  });
  const count = features.filter(([, told]) => isOn(told)).length;
  const ready = `Gameplay controls ready · ${count} active across the lobby.`;
  return errors.length
    ? { text: `${ready} Errors: ${[...new Set(errors)].join("; ")}`, kind: "warning" }
    : { text: ready, kind: "ok" };
}
