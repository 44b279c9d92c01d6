/** What the game reads of the named player right now. */

import { html, nothing, render } from "lit-html";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf } from "../../../shared/loose_values.ts";
import { nameOf, selectedTargetFromStatus } from "../../../shared/player_value.ts";
import { partyState } from "./party_state.ts";
import { isOwn, playerLabel } from "./player_target.ts";

/** An older reading may be from before the last command. */
const FRESH_SECONDS = 10;
const CARDS = [1, 2, 3, 4, 5];

const { playerReadbackName, playerReadbackStatus, playerReadbackValues, playerReadbackCards } = elementGroup({
  playerReadbackName: "h2",
  playerReadbackStatus: "p",
  playerReadbackValues: "dl",
  playerReadbackCards: "ul",
});

interface Readback {
  name: string;
  sampledAt: Date;
  figures: [name: string, value: string][];
  cards: string[];
}

const figure = (value: unknown): string => {
  const number = numberOf(value);
  return number === undefined ? "Unavailable" : grouped(number);
};

/** Null unless the reading is fresh, and of the named player, or else of the user. `now` is in milliseconds. */
export function readingOf(status: BridgeStatus, pending: string, now: number): Readback | null {
  const reading = recordOf(status.player_readback);
  const name = nameOf(reading.name);
  const sampledAt = numberOf(reading.sampled_at);
  const isShown = status.selected_player ? name === status.selected_player : isOwn({ name }, partyState);
  if (reading.available !== true || !name || !isShown || sampledAt === undefined) return null;
  if (pending && pending !== selectedTargetFromStatus(status)) return null;
  if (Math.abs(now / 1000 - sampledAt) >= FRESH_SECONDS) return null;

  const { Cash, eridium, ...tokens } = recordOf(reading.currencies);
  const ranks = new Map(recordsOf(reading.vault_cards).map((card) => [Number(card.card), card]));
  return {
    name,
    sampledAt: new Date(sampledAt * 1000),
    figures: [
      ["Level", figure(reading.level)],
      ["Specialization", figure(reading.specialization)],
      ["Cash", figure(Cash)],
      ["Eridium", figure(eridium)],
      ...CARDS.map((card): [string, string] => [
        `Vault card ${card} keys`,
        figure(tokens[`VaultCard0${card}_Tokens`]),
      ]),
    ],
    cards: CARDS.map((card) => {
      const entry = ranks.get(card);
      const state = entry ? (entry.active ? " · Active" : " · Inactive") : "";
      return `Card ${card}: ${figure(entry?.rank)}${state}`;
    }),
  };
}

function draw(reading: Readback | null): void {
  setLine(
    playerReadbackName,
    reading ? `Live stats · ${playerLabel(reading, partyState)}` : "Live player stats",
  );
  setLine(
    playerReadbackStatus,
    reading
      ? `Read from game · ${reading.sampledAt.toLocaleTimeString()}`
      : "Waiting for a current reading from the selected player.",
  );
  render(
    reading?.figures.map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`) ?? nothing,
    playerReadbackValues,
  );
  render(reading?.cards.map((card) => html`<li>${card}</li>`) ?? nothing, playerReadbackCards);
}

/** Drawn with each status: a reading also goes by growing old. */
export const playerReadback: StatusView = {
  name: "playerReadback",
  show: (status) => draw(readingOf(status, partyState.pendingTargetValue, Date.now())),
  clear: () => draw(null),
};
