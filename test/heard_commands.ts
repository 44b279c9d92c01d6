/** What the game hears when a button is pressed, in the words of `heard_commands.txt`. */

import { readFileSync } from "node:fs";
import { isDeepStrictEqual } from "node:util";
import type { ActionRequest } from "../app/shared/bridge.ts";
import { targetNameFromValue } from "../app/shared/player_value.ts";

/** What the mod understands: a program that others write. Whoever adds a button adds its line. */
export const expectedCommands = (): string[] =>
  readFileSync("test/heard_commands.txt", "utf8").trimEnd().split("\n");

/** The page also asks these by itself, whenever it needs to know. */
const QUESTIONS = /^(read_|complete_challenges_status)/;

const INDENT = "      ";

function wrap(text: string): string[] {
  const lines: string[] = [];
  let line = "  ";
  for (const word of text.split(" ")) {
    if (line.length + word.length > 108) {
      lines.push(line.trimEnd());
      line = INDENT;
    }
    line += `${word} `;
  }
  return [...lines, line.trimEnd()];
}

const inWords = (value: unknown): string =>
  Array.isArray(value) && value.length > 5
    ? `${value.length}, from ${value[0]} to ${value.at(-1)}`
    : JSON.stringify(value);

type Command = Pick<ActionRequest, "action" | "payload">;

function describeInTurn(): (command: Command) => string {
  /** Many buttons of a page send all that its fields say. */
  let before = "";
  return ({ action, payload }) => {
    if (action === "set_target_player") return `(${targetNameFromValue(String(payload.target_player))})`;
    const values = Object.entries(payload).map(([name, value]) => `${name}=${inWords(value)}`);
    const text = values.join(" ");
    const isLong = values.length > 3;
    const isSame = isLong && text === before;
    if (isLong) before = text;
    return `${action} ${isSame ? "with the same values" : text}`.trim();
  };
}

/** Gives the lines of one button after the other. */
export function describeCommands() {
  const [describe, describePinned] = [describeInTurn(), describeInTurn()];
  return (button: string, heard: readonly Command[], pinned?: Command): string[] => {
    const told = heard.filter(({ action }) => !QUESTIONS.test(action));
    const commands = told.length ? told : heard.slice(0, 1);
    const words = commands.map(describe);
    const isAsSent = commands.some((command) =>
      isDeepStrictEqual([command.action, command.payload], [pinned?.action, pinned?.payload]),
    );
    if (pinned) words.push(isAsSent ? "+QM" : `+QM ${describePinned(pinned)}`);
    return wrap(`${button}: ${words.join(" ")}`);
  };
}
