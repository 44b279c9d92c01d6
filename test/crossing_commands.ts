/** For stories in which several senders command one game at once, while everything in it changes. */

import assert from "node:assert/strict";
import { setTimeout as sleep } from "node:timers/promises";
import { playerValue, targetNameFromValue } from "../app/shared/player_value.ts";
import type { PracticeGame } from "../practice/game.ts";

/** Each player gets a kind of money that is for nobody else: the command's name for it, and the game's. */
export const MONEY: Readonly<Record<string, [kind: string, name: string]>> = {
  Alice: ["cash", "Cash"],
  Bob: ["eridium", "eridium"],
  Cara: ["vaultcard1", "VaultCard01_Tokens"],
  Dan: ["vaultcard2", "VaultCard02_Tokens"],
  Eve: ["vaultcard3", "VaultCard03_Tokens"],
};

export const moneyFor = (player: string) => ({
  currency_kind: MONEY[targetNameFromValue(player)]?.[0],
  amount: 1,
});

export const oneOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T;

export const somebodyIn = ({ state }: PracticeGame): string => oneOf(state.players.map(playerValue)) ?? "";

/** Players come, go and change places; the game is busy, refuses, and loads a map. */
export async function unsettle({ state, answerEvery }: PracticeGame): Promise<void> {
  const guests = Object.keys(MONEY).filter((name) => name !== "Alice" && Math.random() < 0.7);
  const party = ["Alice", ...guests.sort(() => Math.random() - 0.5)];
  const hasName = (index: number) => index === 0 || Math.random() < 0.9;
  state.players = party.map((name, index) => ({ index, name: hasName(index) ? name : "" }));
  await sleep(oneOf([1, 50, 100]));
  const goOn = answerEvery(oneOf(["usual", "queued", "refused", "broken"]));
  if (Math.random() < 0.3) state.players = [];
  await sleep(10);
  goOn();
}

/** Fails if anybody has money that was meant for somebody else. Gives how many have some of their own. */
export function assertNoneAstray({ state }: PracticeGame): number {
  const given = [...state.characters].flatMap(([player, { currencies }]) =>
    Object.entries(currencies).flatMap(([money, amount]) => (amount ? [{ player, money }] : [])),
  );
  for (const { player, money } of given) assert.equal(money, MONEY[player]?.[1], `${player} has it`);
  return given.length;
}
