/*
 * Checks the three indexes that naming reads: part rules, part tags with naming data, and the
 * words of name parts. The first two are read through lookupPart, which prefers the row of the
 * part's own table and otherwise falls back to one kept for the key alone. What that shared row
 * may say is the point of most cases here.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { dump, shown, to } from "../../../../../build/item_data/notation.ts";
import { buildInvNamePartIndex } from "./name_parts.ts";
import { lookupPart } from "./part_lookup.ts";
import { buildPartTagAndStatIndex } from "./part_meta.ts";
import { buildLegitPartIndex } from "./part_rules.ts";

test("a part that two tables name differently has no name in a third one", () => {
  const part = (key: string, ...np_names: unknown[]) => ({
    key,
    np_names,
    rarity: " Epic ",
    add: ["Tor_Mag", ""],
  });
  // The two tables disagree on "barrel", agree on "grip" once spaces are trimmed and 5 is read as
  // text, and just one of them names "mag".
  const index = buildLegitPartIndex({
    roots: [
      { key: "VLA_SM", parts: [part("Barrel", "Thorn"), part("grip", " Soft ", 5), part("mag")] },
      { key: "JAK_PS", parts: [part("barrel", "Lark"), part("grip", "Soft", 5), part("mag", "Full"), null] },
      { parts: "none" },
    ],
  });
  const namesOf = (root: string, key: string) => lookupPart(index, { root, key })?.np_names;
  assert.deepEqual(namesOf("vla_sm", "barrel"), ["Thorn"]);
  assert.deepEqual(namesOf("jak_ps", "barrel"), ["Lark"]);
  assert.equal(namesOf("tor_sg", "barrel"), undefined);
  assert.deepEqual(namesOf("tor_sg", "grip"), ["Soft", "5"]);
  // "mag" is still found in a third table, but with an empty list, where "barrel" gives undefined.
  assert.deepEqual(namesOf("tor_sg", "mag"), []);
  assert.deepEqual(lookupPart(index, { root: "", key: "grip" }), {
    np_names: ["Soft", "5"],
    rarity: "Epic",
    add: ["tor_mag"],
  });
});

test("what the dumps say of a part in one table adds up; elsewhere the first word counts", () => {
  const naming = (fields: object) => ({ structtype: "InventoryNamingAspect", ...fields });
  // The label of the item stands behind __meta, and depTableName sits among the parts without
  // being one, though it has tags like a part.
  const entry = (label: string, part: unknown) => ({
    __meta: 1,
    [label]: {},
    __dep_entries: [{ depTableName: { addtags: ["no"] }, Grip: part }],
  });
  const index = buildPartTagAndStatIndex([
    null,
    dump({
      inv: [
        entry("VLA_SM", { addtags: ["Tor_Mag"], basetags: [{ tag: "grip", none: null }], aspects: "none" }),
        entry("JAK_PS", {
          addtags: ["jak"],
          aspects: [naming({ titlepartlist: [`/Game/x.${to("inv_name_part", "NP_Foo")}`, "none"] })],
        }),
      ],
    }),
    dump({
      inv: [
        entry("VLA_SM", { addtags: ["grip", "late"], aspects: [naming({ bdisableprefixes: "True" })] }),
        entry("VLA_SM", "no part"),
      ],
    }),
  ]);
  const found = (root: string) => {
    const { tags, naming } = lookupPart(index, { root, key: "grip" }) ?? {};
    return [tags, naming?.titles, naming?.disablePrefixes];
  };
  // Both dumps add to this row: "grip" comes from a base tag and again from the later dump, but is
  // listed once.
  assert.deepEqual(found("vla_sm"), [["tor_mag", "grip", "late"], [], true]);
  // The title keeps its capitals; pickWeaponTitle lowers them when it looks the word up.
  assert.deepEqual(found("jak_ps"), [["jak"], ["NP_Foo"], false]);
  // The shared row holds what the first entry said: neither "jak" nor "late" was added, and there
  // is no naming because that entry had no aspects.
  assert.deepEqual(found("tor_sg"), [["tor_mag", "grip"], undefined, undefined]);
  assert.equal(index.has("deptablename"), false);
});

test("of a name part's texts the one of the highest priority counts, then the last", () => {
  const word = (id: string, text: string, priority?: unknown) => ({
    [id]: { partname: shown(text), priority },
  });
  // "A" and "a" are one id, and High with 2 outlasts Low with 1. B has no priority, which counts
  // as 0, so the later "0" ties and takes its place. C has no text and d is no record, so neither
  // gets in.
  const index = buildInvNamePartIndex([
    dump({ inv_name_part: [word("A", "High", "2"), word("B", "[red]Old[/red]  one"), word("C", "")] }),
    dump({ inv_name_part: [word("a", "Low", 1), word("b", "New, newer", "0"), { d: 5 }] }),
  ]);
  assert.deepEqual(
    [...index].map(([id, { display }]) => [id, display]),
    [
      ["a", "High"],
      ["b", "New, newer"],
    ],
  );
});
