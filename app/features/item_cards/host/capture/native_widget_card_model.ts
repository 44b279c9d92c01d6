/*
 * Turns the widget that the game hands over into the model that the templates read, with its field
 * names in lower case. Texts and flags are checked first, under their exact names. Then each field
 * goes through the conversion listed for its lower-case key, or through the check for plain
 * values, and at the end the rows and lists must all have turned up. Pictures of the widget and of
 * its rows share one converter, which gathers the warnings of a single call. A failed check
 * throws, so a caller gets a whole model or none.
 */
import { isRecord } from "../../../../shared/plain_data.ts";
import { iconUrl } from "../../../item_resolver/host/index.ts";
import type { CardStatEntry, NativeCardModel } from "../../shared/card_model.ts";

/**
 * Looked up with exactly this spelling, before any name is lowered: a widget with "name" in place
 * of "Name" is refused.
 */
const TEXTS = [
  "Name",
  "Level",
  "RarityIdent",
  "ItemType",
  "ItemBaseType",
  "Price",
  "RedText",
  "ThumbnailIcon",
];
const FLAGS = ["Visible", "ShowLevel", "ShowPrice", "FirmwareVisible", "ShowGlyphs"];
const ROW_TEXTS = ["label", "value", "description", "image", "comparison", "ident"] as const;

/** These are named without regard to case. */
const ROWS = ["headline", "firmware", "legendarystat"];
const LISTS = [
  "primary_stat_entries",
  "secondary_stat_entries",
  "tertiary_stat_entries",
  "text_stat_entries",
  "debug_stat_entries",
];

type Convert = (value: unknown, field: string) => unknown;

/**
 * Names the fields of the game's own card as the templates do, and changes no value. What is incomplete fails: it must
 * never pass for the card that the game shows.
 */
export function fromNativeWidget(
  widget: unknown,
  { allowMissingArtwork = false }: { allowMissingArtwork?: boolean } = {},
): NativeCardModel {
  if (!isRecord(widget)) throw new TypeError("Missing native widget");
  for (const field of TEXTS) {
    if (typeof widget[field] !== "string") throw new TypeError(`Missing native widget field: ${field}`);
  }
  for (const field of FLAGS) {
    if (typeof widget[field] !== "boolean") throw new TypeError(`Missing native widget flag: ${field}`);
  }

  const artworkwarnings: string[] = [];
  // An empty reference means no picture and raises no problem. An unmapped one throws, or, where
  // missing artwork is allowed, leaves a warning and an empty address in the model.
  const picture = (reference: unknown): string => {
    if (typeof reference !== "string") throw new TypeError("Native image must be a string");
    const address = iconUrl(reference);
    if (reference && !address) {
      const problem = `Unmapped native card image: ${reference}`;
      if (!allowMissingArtwork) throw new Error(problem);
      artworkwarnings.push(problem);
    }
    return address;
  };
  // Passes on the value alone. Given directly to map or to the table, statRow would take the index
  // or the field's name for its picture converter.
  const row = (value: unknown): CardStatEntry => statRow(value, picture);
  const list: Convert = (value, field) => {
    if (!Array.isArray(value)) throw new TypeError(`Missing native stat array: ${field}`);
    return value.map(row);
  };
  const glyphs = () => {
    if (widget.ShowGlyphs) throw new Error("Native glyph export has not been implemented");
    return [];
  };
  // The keys must be in lower case, since the loop below looks them up that way.
  const conversions = new Map<string, Convert>([
    ...ROWS.map((key) => [key, row] as const),
    ...LISTS.map((key) => [key, list] as const),
    ["thumbnailicon", picture],
    ["glyphs", glyphs],
  ]);

  const model = new Map<string, unknown>();
  for (const [field, value] of Object.entries(widget)) {
    const key = field.toLowerCase();
    // "Primary_Stat_Entries" is stored as "primary_stat_entries", while errors from the conversion
    // name the field as given. Of two fields that differ only in case, the later one stays.
    model.set(key, (conversions.get(key) ?? plainValue)(value, field));
  }
  // Has to follow the loop: these names may come in any case, and only the model has them in one
  // spelling.
  for (const key of [...ROWS, ...LISTS]) {
    if (!model.has(key)) throw new TypeError(`Missing native widget field: ${key}`);
  }
  if (artworkwarnings.length > 0) model.set("artworkwarnings", artworkwarnings);
  return Object.fromEntries(model) as unknown as NativeCardModel;
}

function statRow(value: unknown, picture: (reference: unknown) => string): CardStatEntry {
  if (!isRecord(value)) throw new TypeError("Missing native stat row");
  for (const field of ROW_TEXTS) {
    if (typeof value[field] !== "string") throw new TypeError(`Missing native row field: ${field}`);
  }
  // Only the fields listed below get into the entry; others of the row are dropped. The index and
  // the priority are not checked and may be undefined.
  const { label, image, index, priority, ...texts } = value as Record<(typeof ROW_TEXTS)[number], string> &
    Record<"index" | "priority", unknown>;
  return {
    loc_text: label,
    value: texts.value,
    description: texts.description,
    image: picture(image),
    comparison: texts.comparison,
    ident: texts.ident,
    idx: index,
    priority,
  };
}

const plainValue: Convert = (value, field) => {
  // Number.isFinite converts nothing, so it is false for null, objects and lists as well as for
  // NaN and infinity.
  const isPlain = typeof value === "string" || typeof value === "boolean" || Number.isFinite(value);
  if (!isPlain) throw new TypeError(`Unresolved native widget field: ${field}`);
  return value;
};
