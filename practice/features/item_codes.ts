/**
 * Item codes, as the game itself reads and writes them: it must know an item's type, and can change its level.
 * Bits are texts here, in the order of reading, and numbers begin with their lowest bit.
 */

const PREFIX = "@U";
const DIGITS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz!#$%&()*+-;<=>?@^_`{/}~";
const FIRST_BITS = "0010000";

const backwards = (bits: string): string => [...bits].reverse().join("");

const bitsOf = (number: string | number, width = 0): string =>
  backwards(BigInt(number).toString(2)).padEnd(width, "0");

/** Four bits at a time, each time with one more that says whether others follow. */
const inGroups = (number: string): string =>
  `${(bitsOf(number).match(/.{1,4}/g) ?? []).map((bits) => bits.padEnd(4, "0")).join("1")}0`;

function bitsOfNumber(number: string): string {
  const bits = bitsOf(number);
  const grouped = `100${inGroups(number)}`;
  const counted = `110${bitsOf(bits.length, 5)}${bits}`;
  return bits.length < 32 && counted.length < grouped.length ? counted : grouped;
}

function bitsOfToken(token: string): string {
  if (token === "|") return "00";
  if (token === ",") return "01";
  const [first = "0", ...others] = token.match(/\d+/g) ?? [];
  if (!token.startsWith("{")) return bitsOfNumber(first);
  const [second] = others;
  const list = `001${others.map(bitsOfNumber).join("")}00`;
  const tail = token.includes("[") ? list : second ? `1${inGroups(second)}000` : "010";
  return `101${inGroups(first)}${tail}`;
}

const COUNTED = Array.from({ length: 32 }, (_, width) => `110${bitsOf(width, 5)}.{${width}}`).join("|");
const GROUPS = "(?:.{4}1)*.{4}0";
const NUMBER = `(100${GROUPS}|${COUNTED})`;
/** Four numbers: the first is the item's type, the last its level. */
const HEADER = new RegExp(`^(${FIRST_BITS}${NUMBER}(?:01${NUMBER}){2}01)${NUMBER}00`);
/** A sign, a number, or a part: alone, with a number, or with a list of them. */
const TOKEN = new RegExp(`00|01|${NUMBER}|101(${GROUPS})(?:1(${GROUPS})000|001((?:${NUMBER})*)00|010)`, "gy");

const numberOfGroups = (bits: string): bigint => BigInt(`0b${backwards(bits.replace(/(.{4})./g, "$1"))}`);

const numberIn = (token: string): bigint =>
  token.startsWith("100") ? numberOfGroups(token.slice(3)) : BigInt(`0b0${backwards(token.slice(8))}`);

/** Five digits hold four bytes; fewer at the end hold one byte less than there are digits. */
const bitsOfCode = (code: string): string =>
  (code.slice(PREFIX.length).match(/.{1,5}/g) ?? [])
    .map((group) => {
      const value = [...group.padEnd(5, "~")].reduce((sum, digit) => sum * 85 + DIGITS.indexOf(digit), 0);
      const bytes = value.toString(2).padStart(32, "0").match(/.{8}/g) ?? [];
      return bytes
        .slice(0, group.length - 1)
        .map(backwards)
        .join("");
    })
    .join("");

const codeOfBits = (bits: string): string =>
  PREFIX +
  (bits.match(/.{1,32}/g) ?? [])
    .map((group) => {
      const bytes = group.padEnd(32, "0").match(/.{8}/g) ?? [];
      const value = Number.parseInt(bytes.map(backwards).join(""), 2);
      const digits = [4, 3, 2, 1, 0].map((place) => DIGITS[Math.floor(value / 85 ** place) % 85]);
      return digits.slice(0, Math.ceil(group.length / 8) + 1).join("");
    })
    .join("");

/** The code of an item written out, such as "24, 0, 1, 50| 2, 3379|| {76} {2}|". */
export const codeOfText = (text: string): string =>
  codeOfBits(FIRST_BITS + (text.match(/[|,]|\d+|\{[^}]*\}/g) ?? []).map(bitsOfToken).join(""));

/** Its four numbers end before that, however long the code is. */
const HEADER_DIGITS = 50;

/** Nothing for what only looks like a code. */
export function readHeader(code: string): { type: number; level: number } | undefined {
  const start = code.slice(0, PREFIX.length + HEADER_DIGITS);
  const [, , type, , level] = HEADER.exec(bitsOfCode(start)) ?? [];
  return type && level ? { type: Number(numberIn(type)), level: Number(numberIn(level)) } : undefined;
}

/** What `codeOfText` makes a code of; as far as it can be read. */
export function textOfCode(code: string): string {
  const bits = bitsOfCode(code).slice(FIRST_BITS.length);
  // Zeros fill the last byte, and would read as signs.
  const lastOne = bits.lastIndexOf("1");
  const tokens = [...bits.matchAll(TOKEN)].filter(({ index }) => index <= lastOne);
  return [...tokens.map(textOfToken), "|"].join(" ");
}

function textOfToken([token, number, part, value, list]: RegExpMatchArray): string {
  if (number) return String(numberIn(number));
  if (!part) return token === "00" ? "|" : ",";
  const numbers = [...(list ?? "").matchAll(new RegExp(NUMBER, "g"))].map(([each]) => numberIn(each));
  const tail = list === undefined ? value && `:${numberOfGroups(value)}` : `:[${numbers.join(" ")}]`;
  return `{${numberOfGroups(part)}${tail ?? ""}}`;
}

/** All else in the code stays as it is. */
export function atLevel(code: string, level: number): string {
  const bits = bitsOfCode(code);
  if (!HEADER.test(bits)) return code;
  return codeOfBits(bits.replace(HEADER, (_, start) => `${start}${bitsOfNumber(String(level))}00`));
}
