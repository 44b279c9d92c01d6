import assert from "node:assert/strict";
import { test } from "node:test";
import { callPython } from "../../test/call_python.ts";

interface Conversion {
  ok: boolean;
  deserialized: string;
  serialized: string;
  breakdown: string;
  message: string;
}

const convert = (texts: string[]) =>
  callPython<Conversion>(texts.map((text) => ["external_serial_tools", "convert_serial_tool", text]));

const code = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
const text = "269, 0, 1, 33| 2, 1949|| {1} {7} {243:104}|";
const longerCode = "@Ugy3L+2}TYg%$yC%i7M2gZldO)@}cgb!l34$a-qf{00";
const longerText = "24, 0, 1, 50| 2, 3379|| {76} {2} {3} {75} {57} {60} {59} {16} {25} {44} {49}|";

const digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz!#$%&()*+-;<=>?@^_`{/}~";

/** A code whose header is "5, 5, 5, 5|", followed by these bits in the order in which the game reads them. */
function codeOf(bits: string): string {
  const all = `0010000 10010100 01 10010100 01 10010100 01 10010100 00 ${bits}`.replaceAll(" ", "");
  const words = all.match(/.{1,32}/g) ?? [];
  const bytes = words.flatMap((word) => word.padEnd(32, "0").match(/.{8}/g) ?? []);
  const data = Buffer.from(bytes.map((byte) => Number.parseInt([...byte].reverse().join(""), 2)));
  const groups = words.map((_, index) => {
    const word = data.readUInt32BE(index * 4);
    return [85 ** 4, 85 ** 3, 85 ** 2, 85, 1].map((value) => digits[Math.floor(word / value) % 85]).join("");
  });
  return `@U${groups.join("")}`;
}

test("real codes become text, and the text becomes the same code", () => {
  const replies = convert([code, text, longerCode, longerText]);
  assert.deepEqual(
    replies.map(({ ok, deserialized, serialized }) => [ok, deserialized, serialized]),
    [
      [true, text, code],
      [true, text, code],
      [true, longerText, longerCode],
      [true, longerText, longerCode],
    ],
  );
  assert.equal(
    replies[0]?.breakdown,
    "Type: 269\nLevel: 33\nOther values: 0, 1, 2, 1949\n\nParts: 3\nPart 1\nPart 7\nPart 104 of type 243",
  );
});

test("a list of names in another form hides no item", () => {
  const lists = [
    { "13 | VLA_SM": { 1: "grip", 2: null, 3: ["x"] }, "14 | JAK_PS": null, note: "x" },
    [],
    null,
  ];
  const kinds = callPython(lists.map((rows) => ["own_tools.part_names", "kinds_in", rows]));
  assert.deepEqual(kinds, [{ 13: ["VLA_SM", { 1: "grip" }] }, {}, {}]);
});

test("parts have their names, but those of invented items only where all are known", () => {
  const [reply, unknown] = convert([
    "13, 0, 1, 50| 2, 3379|| {2} {5:1} {5:[1 2 1]}|",
    "13, 0, 1, 50| 2, 3379|| {2} {99}|",
  ]);
  const described = (breakdown = "") =>
    breakdown.split("\n").filter((line) => /^(Type|Part) /.test(line.replace(":", "")));
  assert.deepEqual(described(unknown?.breakdown), ["Type: 13 | VLA_SM", "Part 2", "Part 99"]);
  assert.deepEqual(described(reply?.breakdown), [
    "Type: 13 | VLA_SM",
    "Part 2 | VLA_SM.part_barrel_02_thornwick",
    "Part 1 of type 5 | TOR_SG.comp_02_uncommon",
    "Part [1 2 1] of type 5 | TOR_SG.comp_02_uncommon, TOR_SG.part_barrel_02_fencepost",
  ]);
});

test("lists of parts and quoted texts are read from their bits", () => {
  const cases: [bits: string, expected: string][] = [
    ["101 10100 001 100 10100 110 10010 001101001 00", "{5:[5 300]}"],
    ["101 10100 001 00", "{5:[]}"],
    // A brace in a text would pass for a part.
    ["111 01000 1000011 1101111", '"a\\u007b"'],
  ];
  const replies = convert(cases.map(([bits]) => codeOf(bits)));
  const expected = cases.map(([, token]) => `5, 5, 5, 5| ${token}|`);
  assert.deepEqual(
    replies.map(({ deserialized }) => deserialized),
    expected,
  );
});

test("players may space a text as they like", () => {
  const loose = [
    "269,0,1,33|2,1949||{1}{7}{243:104}|",
    "  269 0 1 33 | 2 1949 | |\n{ 1 } {07} { 243 : 104 } |||\n",
  ];
  for (const reply of convert(loose)) assert.equal(reply.serialized, code, reply.message);
});

test("a list is converted as a whole, in either form, and says where it has a fault", () => {
  const both = [code, longerCode].join("\n");
  const bothTexts = [text, longerText].join("\n");
  const cases: [input: string, serialized: string, message: RegExp][] = [
    [`\`${code}\``, code, /^Item code decoded\.$/],
    [`\`${code}\` ${longerCode}`, both, /^2 items converted\.$/],
    [`\`\`\`\n${code}\r\n\n${longerCode}\n\`\`\``, both, /^2 items converted\.$/],
    [bothTexts, both, /^2 items converted\.$/],
    [`${code} @Ugr\n${longerText}`, both, /^2 of 3 items converted\. Line 1, item 2: This item code ends/],
    ["x\n".repeat(20_000), "", /too much at once/],
  ];
  const replies = convert(cases.map(([input]) => input));
  for (const [index, [input, serialized, message]] of cases.entries()) {
    const reply = replies[index];
    assert.match(reply?.message ?? "", message);
    assert.equal(reply?.serialized, serialized, input.slice(0, 80));
    assert.equal(reply?.ok, !/ of |much/.test(message.source));
  }
  assert.equal(replies[1]?.deserialized, bothTexts);
  assert.match(
    replies[1]?.breakdown ?? "",
    /^Line 1, item 1\nType: 269\n.+\n\nLine 1, item 2\nType: 24 \| MAL_HW\n/s,
  );
});

test("what is no item is refused with the reason", () => {
  const cases: [input: string, reason: RegExp][] = [
    ["", /no item/],
    ["hello", /no item/],
    ["@U", /ends too early/],
    [code.replace("&", "é"), /Character 10 .* 'é'/],
    [`${code} more`, /Character 26 .* a blank/],
    [code.slice(0, -4), /ends too early/],
    [code.slice(0, -5), /ends too early/],
    ["@U~~~~~", /can't stand side by side/],
    ["@U00000000", /begins like one/],
    // A number right after a number, and a part with an ending that no part has.
    [codeOf("10010100 10010100"), /no sense from about character 11 /],
    [codeOf("101 10100 011"), /no sense from about character 10 /],
    [codeOf(`100 ${"1".repeat(9000)}`), /no sense/],
    [codeOf(`111 ${"11111".repeat(15)} 11110 ${"1".repeat(900)}`), /ends too early/],
    [`@U${"0".repeat(1e6)}`, /too long/],
    ["24, 0, 1| 2, 3379|| {76}|", /no sense from character 9 on: \| 2, 3379/],
    ["24, 0, 1, 50| 2, 3379|| {76} 5|", /from character 30 /],
    ["24, 0, 1, 50| {1:x}|", /from character 15 /],
    ["24, 0, 1, 50| {1} {2}", /ends too early/],
    ['24, 0, 1, 50| "é"|', /'é'/],
    [`24, 0, 1, 50| {${"9".repeat(60_000)}}|`, /too large/],
    [`24, 0, 1, 50| ${"{1} ".repeat(1e6)}|`, /too long/],
    [`24, 0, 1, 50| ${"{99999}".repeat(7000)}|`, /too large/],
  ];
  const replies = convert(cases.map(([input]) => input));
  for (const [index, [input, reason]] of cases.entries()) {
    const reply = replies[index];
    assert.equal(reply?.ok, false, input.slice(0, 80));
    assert.match(reply?.message ?? "", reason);
    assert.ok((reply?.message.length ?? 0) < 150, reply?.message);
  }
});

test("a new level changes nothing else", () => {
  // After the header stands a number in a longer form than we would write.
  const unusual = codeOf("110 11000 101 00 101 10100 010 101 10100 010 101 10100 010");
  const cases: [name: string, args: unknown[], expected: string | RegExp][] = [
    ["rewrite_item_level", [code, 33], code],
    ["rewrite_item_level", [unusual, 5], unusual],
    ["rewrite_item_level", [code, 71], /level/],
    ["rewrite_item_level", [text, 50], /begins with "@U"/],
    ["human_to_serial", [text], code],
    ["human_to_serial", ["24, 0"], /ends too early/],
  ];
  const results = callPython<string | { refused: string }>(
    cases.map(([name, args]) => ["external_serial_tools", name, ...args]),
  );
  for (const [index, [name, args, expected]] of cases.entries()) {
    const result = results[index];
    if (typeof expected === "string") assert.equal(result, expected, `${name} ${args}`);
    else assert.match((result as { refused: string }).refused, expected);
  }

  const levels = [1, 15, 16, 70];
  const codes = callPython<string>(
    levels.map((level) => ["external_serial_tools", "rewrite_item_level", longerCode, level]),
  );
  assert.deepEqual(
    convert(codes).map((reply) => reply.deserialized),
    levels.map((level) => longerText.replace("50|", `${level}|`)),
  );
});

/** The same numbers below the limit in every run. */
function randomNumbers(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

test("any item survives the way through its code", () => {
  const below = randomNumbers(1);
  const many = <T>(most: number, make: () => T) => Array.from({ length: 1 + below(most) }, make);
  const number = () => below(2 ** below(53));
  const character = () => String.fromCharCode(below(123));
  const value = () => (below(5) ? number() : JSON.stringify(many(9, character).join("")));
  const part = () =>
    [`{${number()}}`, `{${number()}:${number()}}`, `{${number()}:[${many(5, number).join(" ")}]}`][below(3)];
  const group = () => (below(2) ? many(4, value).join(", ") : many(20, part).join(" "));
  const item = () => {
    const groups = many(4, () => `${"|".repeat(1 + below(2))} ${group()}`);
    return `${number()}, ${number()}, ${number()}, ${number()}${groups.join("")}|`;
  };

  const texts = Array.from({ length: 500 }, item);
  const encoded = convert(texts);
  const decoded = convert(encoded.map((reply) => reply.serialized));
  assert.deepEqual(
    decoded.map((reply) => reply.deserialized),
    texts,
  );
});

test("a damaged code is refused, or read as an item that has a code of its own", () => {
  const below = randomNumbers(2);
  const damaged = Array.from({ length: 1000 }, () => {
    const at = 3 + below(longerCode.length - 3);
    return longerCode.slice(0, at) + digits[below(85)] + longerCode.slice(at + 1 + below(2));
  });
  const read = convert(damaged).filter((reply) => reply.ok);
  assert.ok(read.length > 0 && read.length < damaged.length);
  const again = convert(read.map((reply) => reply.deserialized));
  assert.deepEqual(
    again.map((reply) => reply.deserialized),
    read.map((reply) => reply.deserialized),
  );
});
