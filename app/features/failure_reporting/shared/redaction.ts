import { BASE85_RE } from "../../../shared/item_serial.ts";

/** Two words are also found written as one, or with "_" or "-" between them. */
const anyOf = (...names: string[]): string => names.map((name) => name.replace(" ", "[ _-]?")).join("|");

const SECRETS = anyOf("authorization", "cookie", "access token", "refresh token", "password", "api key");

const PERSONAL = anyOf(
  "login id",
  "account id",
  "steam id",
  "user id",
  "machine id",
  "session id",
  "device id",
  "display name",
  "user name",
  "player name",
  "computer name",
  "user description",
  "command line",
);

/** Between a name and its value; in JSON the name's closing quote comes first. */
const IS = String.raw`[ \t"'\\]*[:=]`;

const CODE_CHARACTER = BASE85_RE.source.slice("@U".length, -"+".length);

const FOLDER = String.raw`[^\\/:*?"<>|\r\n]+`;

/** So the game's log names whoever joins. */
const JOINING = /(\?name=|join succeeded: )([^?\r\n]*)/gi;

/** Where a path may begin: in the middle of one, two slashes are a single one that was written for a program. */
const BEFORE_PATH = String.raw`(?<=^|[\s"'(\[<>=,;|])`;

/** In short, it leaves out zeros; a name in the code of a program has two colons as well, but hardly a number. */
const GROUPS = "(?:[0-9a-f]{1,4}(?::[0-9a-f]{1,4}){0,6})?";
const IPV6 = `(?:(?:[0-9a-f]{1,4}:){7}[0-9a-f]{1,4}|(?=[a-f:]{0,39}[0-9])${GROUPS}::${GROUPS})`;

/**
 * In this order. Names are also found at the end of longer ones: `bulk_loot_password`, `-epicusername`.
 *
 * A log may hold anything, so no rule may look at the same stretch of text from each of its characters: a
 * repetition at the start of a rule needs something that stops it from starting once more within itself.
 */
const RULES: readonly (readonly [found: RegExp, replacement: string])[] = [
  // A code may hold "<", but a closing tag ends it: what stands between the tags after it must still be found.
  [new RegExp(String.raw`@U(?:(?!</[\w.:-]+>)${CODE_CHARACTER})+`, "g"), "[redacted serial]"],
  [new RegExp(`(${SECRETS})${IS}.*`, "gi"), "$1: [redacted]"],
  [new RegExp(`(${PERSONAL})${IS}[^<\r\n]*`, "gi"), "$1: [redacted]"],
  // So the game's log names them, after the time. Elsewhere, the words after these are the player's own.
  [new RegExp(String.raw`^([\d[\].: -]*Log\w+: .*?(?:computer|user))${IS}.*`, "gim"), "$1: [redacted]"],
  [JOINING, "$1[redacted]"],
  [
    new RegExp(String.raw`(<[\w.:-]*(?:${SECRETS}|${PERSONAL})(?:\s[^<>]*)?(?<!/)>)[^]*?(?=</|$)`, "gi"),
    "$1[redacted]",
  ],
  [new RegExp(String.raw`\b[a-z]:[\\/]+Users[\\/]+${FOLDER}`, "gi"), "C:\\Users\\[redacted]"],
  // Also without a drive, and where Linux mounts a player's disks.
  [new RegExp(String.raw`([\\/](?:home|Users|media)[\\/]+)${FOLDER}`, "gi"), "$1[redacted]"],
  // Other computers in the player's network.
  [
    new RegExp(String.raw`${BEFORE_PATH}(\\\\+(?:\?\\+UNC\\+)?)(?!\.\\)${FOLDER}(?=\\)`, "gim"),
    "$1[redacted]",
  ],
  [new RegExp(String.raw`((?:file:|${BEFORE_PATH})//)[^/\s]+(?=/)`, "gim"), "$1[redacted]"],
  [/(?<![\p{L}\p{N}_.+-])[\p{L}\p{N}_.+-]+@(?:[\p{L}\p{N}_-]+\.)+\p{L}{2,}/gu, "[redacted email]"],
  // Accounts of Epic and of Steam; the latter name the folders of saved games.
  [/\b[0-9a-f]{32,40}\b|7656119\d{10}/gi, "[redacted identifier]"],
  // A version may have four numbers as well, where a report names it.
  [/(?<!version(?: \(running\))?: )\b\d{1,3}(?:\.\d{1,3}){3}\b/gi, "[redacted IP]"],
  [new RegExp(String.raw`(?<!\w|[0-9a-f:]:)${IPV6}(?![\w:])`, "gi"), "[redacted IP]"],
];

/** Some of the game's files have two bytes a character: no rule would see a word in them. */
const readable = (text: string): string => text.replaceAll("\0", "");

/** Whom a log of the game names as they join. They may be named anywhere after that. */
export function seenJoining(log: string): string[] {
  const names = Array.from(readable(log).matchAll(JOINING), ([, , name = ""]) =>
    name.replace(/ userId: .*/, "").trim(),
  );
  // A longer one is a broken log, not a name.
  return names.filter((name) => name.length < 100 && name !== "[redacted]");
}

/**
 * Takes out of a text what tells who the player is, what opens their accounts, and the names of these players and of
 * those who join in it.
 */
export function redact(text: string, players: Iterable<string> = []): string {
  const rest = RULES.reduce((rest, [found, replacement]) => rest.replace(found, replacement), readable(text));
  // The last rule: a player may be called "password", and no other rule would find that word any more.
  const names = [...new Set([...players, ...seenJoining(text)])]
    .filter(tellsWho)
    .sort((one, other) => other.length - one.length)
    .map(literal);
  if (names.length === 0) return rest;
  // "Dan" is not in "danger", but a Chinese name stands right between other letters.
  const anyName = new RegExp(`(?<![a-z0-9])(?:${names.join("|")})(?![a-z0-9])`, "giu");
  return rest.replace(anyName, "[redacted player]");
}

/** A number is also a slot of the party, and a single letter tells nobody. */
const tellsWho = (name: string): boolean => name.length > 1 && /\D/.test(name);

const literal = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&");
