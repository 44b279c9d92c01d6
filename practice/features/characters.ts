/*
 * Keeps level, specialization, money and vault cards for each player by name, and changes them by
 * command. Each command is a `Change`, a function that alters one character and returns a text;
 * `forNamedPlayer` wraps it into an action that finds the players and joins the texts. `max_all`
 * goes another way: it picks players by index and runs just the `maxima` on them through
 * `maximize`.
 */
import type { RosterPlayer } from "../../app/shared/bridge.ts";
import type { Action, Feature, Payload } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const CARDS = [1, 2, 3, 4, 5];
/**
 * The largest signed 32-bit integer; `give` lets no balance rise above it.
 */
const MOST_MONEY = 2_147_483_647;

export const caps = {
  player_level_cap: 70,
  item_level_cap: 70,
  specialization_level_cap: 701,
  vault_card_level_cap: 9999,
};

/** By the name that a command has for a currency, the name that the game has. */
const currencies: Readonly<Record<string, string>> = {
  cash: "Cash",
  eridium: "eridium",
  ...Object.fromEntries(CARDS.map((card) => [`vaultcard${card}`, `VaultCard0${card}_Tokens`])),
};

/**
 * A function, so that each player gets objects of his own; shared ones would mix up the balances.
 */
const newCharacter = () => ({
  level: 30,
  specialization: 1,
  currencies: Object.fromEntries(Object.values(currencies).map((name) => [name, 0])),
  vault_cards: CARDS.map((card) => ({ card, rank: 1, active: card === 1 })),
});

type Character = ReturnType<typeof newCharacter>;

const start = () => ({
  /** By the player's name; whoever is missing is still as new. */
  characters: new Map<string, Character>(),
});

export type CharacterState = PartyState & ReturnType<typeof start>;

function characterOf({ characters }: CharacterState, { name }: RosterPlayer): Character {
  const character = characters.get(name) ?? newCharacter();
  // Stored even when only the status asks, so that later changes are made to the same object and
  // last.
  characters.set(name, character);
  return character;
}

function setLevel(character: Character, track: unknown, level: number): string {
  // The negation also refuses NaN, which `Number` makes of a missing level.
  if (!(level >= 1)) throw new Error("A level is a number from 1.");
  // "vaultcard_xp_3" sets the rank of card 3; the two other tracks are fields of the character
  // itself.
  const card = character.vault_cards.find(({ card }) => track === `vaultcard_xp_${card}`);
  if (card) card.rank = level;
  else if (track === "player" || track === "specialization") {
    character[track === "player" ? "level" : "specialization"] = level;
  } else throw new Error(`There is no level "${track}".`);
  return `level ${level}`;
}

function give(character: Character, kind: unknown, amount: number): string {
  // Translates the command's name into the key of the balance: "vaultcard2" becomes
  // "VaultCard02_Tokens".
  const name = currencies[String(kind)];
  if (!name || !(amount >= 0)) throw new Error(`"${amount} ${kind}" cannot be given.`);
  // A balance of 2,147,483,000 plus 1,000 stops at 2,147,483,647.
  character.currencies[name] = Math.min((character.currencies[name] ?? 0) + amount, MOST_MONEY);
  return `${amount} ${name}`;
}

type Change = (character: Character, payload: Payload) => string;

/**
 * Kept apart from the other changes because `maximize` runs all of these, and they need no
 * payload.
 */
const maxima = {
  max_player_level: (character) => setLevel(character, "player", caps.player_level_cap),
  max_spec_level: (character) => setLevel(character, "specialization", caps.specialization_level_cap),
  max_currency: (character) => give(character, "cash", MOST_MONEY),
  max_eridium: (character) => give(character, "eridium", MOST_MONEY),
} satisfies Record<string, Change>;

/** Commands that change the named player's character, and say what he has now. */
const changes: Readonly<Record<string, Change>> = {
  ...maxima,
  set_level: (character, { xp_track, level }) => setLevel(character, xp_track, Number(level)),
  give_currency: (character, { currency_kind, amount }) => give(character, currency_kind, Number(amount)),
  devperk_1: (character) => give(character, "cash", 1_000_000),
  devperk_2: (character) => give(character, "eridium", 100_000),
};

/** Gives him the most of everything. */
export function maximize(state: CharacterState, player: RosterPlayer): void {
  for (const max of Object.values(maxima)) max(characterOf(state, player));
}

const forNamedPlayer =
  (change: Change): Action<CharacterState> =>
  (state, payload) => {
    const told = playersIn(state, "selected").map(
      (player) => `${player.name}: ${change(characterOf(state, player), payload)}.`,
    );
    return { message: told.join(" ") };
  };

export const characters = {
  start,

  status(state, now) {
    const named = state.players.find(({ name }) => name === state.selected_player);
    // The clock is in milliseconds, `sampled_at` in seconds. If the selected player isn't in the
    // party, this is undefined and adds nothing to the answer.
    const reading = named && { name: named.name, sampled_at: now / 1000, ...characterOf(state, named) };
    return { game_parameters: caps, player_readback: { available: Boolean(named), ...reading } };
  },

  actions: {
    ...Object.fromEntries(
      Object.entries(changes).map(([action, change]) => [action, forNamedPlayer(change)]),
    ),

    max_all(state, { party_indices }) {
      const meant: unknown[] = Array.isArray(party_indices) ? party_indices : [];
      // Compared strictly, so an index sent as text matches nobody and counts as failed.
      const players = state.players.filter(({ index }) => meant.includes(index));
      for (const player of players) maximize(state, player);
      const counts = { ok_count: players.length, fail_count: meant.length - players.length };
      const message = `Max All: ${counts.ok_count} ok, ${counts.fail_count} failed.`;
      // With indices 0 and 7 and only 0 in the party, one is ok and one failed: player 0 is
      // maximized, yet `ok` is false. An empty list isn't ok either.
      return { ok: counts.ok_count > 0 && counts.fail_count === 0, message, ...counts };
    },
  },
} satisfies Feature<CharacterState>;
