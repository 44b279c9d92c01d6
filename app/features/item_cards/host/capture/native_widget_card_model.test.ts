/*
 * Checks how the game's widget becomes a card model, and which incomplete widgets are refused. Two
 * builders give a complete row and a complete widget, and a case overrides or drops just what it
 * is about, so a failure points to that field. The refusals run without leave for missing artwork,
 * so an unmapped picture throws there, while the first test gets a warning for it.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { fromNativeWidget } from "./native_widget_card_model.ts";

const row = (fields: object = {}) => ({
  label: "Damage",
  value: "1,200",
  description: "",
  image: "",
  comparison: "",
  ident: "damage",
  ...fields,
});

const widget = (fields: object = {}) => ({
  Name: "Thornwick",
  Level: "Lvl 50",
  RarityIdent: "legendary",
  ItemType: "weapon",
  ItemBaseType: "weapon",
  Price: "6,000",
  RedText: "",
  ThumbnailIcon: "",
  Visible: true,
  ShowLevel: true,
  ShowPrice: true,
  FirmwareVisible: false,
  ShowGlyphs: false,
  Headline: row(),
  Firmware: row(),
  LegendaryStat: row(),
  Primary_Stat_Entries: [row()],
  secondary_stat_entries: [],
  tertiary_stat_entries: [],
  text_stat_entries: [],
  debug_stat_entries: [],
  ...fields,
});

/**
 * Takes the key out altogether. With the key left at undefined, Headline would reach the row
 * conversion and fail as "Missing native stat row" instead.
 */
const without = (field: string) => {
  const { [field]: _, ...rest } = widget() as Record<string, unknown>;
  return rest;
};

test("the game's fields keep their values under the names of the templates", () => {
  const icon = "Texture2D'/Game/DLC/Raid1/uiresources/icons/big.big'";
  const given = widget({
    WhiteHeader: "SMG",
    Elements: 2,
    ThumbnailIcon: icon,
    glyphs: [{ action: "equip" }],
    Primary_Stat_Entries: [row({ index: 3, priority: -1 }), row({ image: "Texture2D'/Engine/none'" })],
  });
  // Copied before the conversion, so that the last comparison can show that the given widget was
  // not altered.
  const before = structuredClone(given);
  const model = fromNativeWidget(given, { allowMissingArtwork: true });

  assert.deepEqual([model.name, model.rarityident, model.whiteheader], ["Thornwick", "legendary", "SMG"]);
  // A glyph goes in and none comes out: with ShowGlyphs off, the entries are dropped without an
  // error.
  assert.deepEqual([model.thumbnailicon, model.glyphs], ["raid1://uiresources/icons/big.png", []]);
  assert.deepEqual(model.primary_stat_entries[0], {
    loc_text: "Damage",
    value: "1,200",
    description: "",
    image: "",
    comparison: "",
    ident: "damage",
    idx: 3,
    priority: -1,
  });
  assert.equal(model.primary_stat_entries[1]?.image, "");
  assert.deepEqual(model.artworkwarnings, ["Unmapped native card image: Texture2D'/Engine/none'"]);
  assert.deepEqual(given, before);
  // All pictures of the plain widget are empty, which is no problem, so the key for warnings is
  // absent and not an empty list.
  assert.equal("artworkwarnings" in fromNativeWidget(widget()), false);
});

test("what is incomplete is no card", () => {
  const cases: [given: unknown, message: string][] = [
    [[], "Missing native widget"],
    [widget({ Price: 6000 }), "Missing native widget field: Price"],
    [widget({ Visible: "true" }), "Missing native widget flag: Visible"],
    [without("Headline"), "Missing native widget field: headline"],
    [widget({ Headline: [] }), "Missing native stat row"],
    [widget({ Headline: row({ ident: 1 }) }), "Missing native row field: ident"],
    [widget({ Primary_Stat_Entries: {} }), "Missing native stat array: Primary_Stat_Entries"],
    [widget({ Tint: { r: 1 } }), "Unresolved native widget field: Tint"],
    [widget({ Scale: Number.POSITIVE_INFINITY }), "Unresolved native widget field: Scale"],
    [widget({ ShowGlyphs: true, Glyphs: [] }), "Native glyph export has not been implemented"],
    [widget({ ThumbnailIcon: "none" }), "Unmapped native card image: none"],
  ];
  for (const [given, message] of cases) assert.throws(() => fromNativeWidget(given), { message });
  // Passes because the refusal of glyphs runs only when the widget has a glyphs field as well as
  // the flag.
  assert.ok(fromNativeWidget(widget({ ShowGlyphs: true })));
});
