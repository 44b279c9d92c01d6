/** The lists of item codes, each in the form in which it comes. */

import { inventedCode, kindIds, type Variation } from "./invented_codes.ts";

const LEVELS = [50, 45, 40, 30, 20, 10];

/** Items without some of their parts. */
const LEGIT_VARIATIONS: [id: number, variation: Variation][] = [
  [13, { name: "Weighty Thornwick", parts: "{1} {2} {3} {5}" }],
  [13, { name: "Bolted Thornwick", parts: "{1} {2} {4}" }],
  [13, { name: "Thornwick", parts: "{1} {2}" }],
  [24, { name: "Sunspill", parts: "{1} {2}" }],
  [501, { name: "Hedgehold", parts: "{1} {2}" }],
];

const legitRow = (id: number, variation: Variation) => {
  const { deserialized, character_class, ...code } = inventedCode(id, variation);
  return { ...code, ...(character_class && { character_class }), classification: "Legit" };
};

export const legitCodes = [
  ...LEVELS.flatMap((level) => kindIds.map((id) => legitRow(id, { level }))),
  ...LEGIT_VARIATIONS.map(([id, variation]) => legitRow(id, variation)),
  // Somebody has seen it, and nobody has noted its code.
  { name: "Cold Lantern", serial: "", type: "Repkit", manufacturer: "Torgue", rarity: "Epic" },
];

interface SharedCode extends Variation {
  id: number;
  creator: string;
  votes: number;
  /** The content pack. */
  dlc?: string | string[];
  /** Nobody could find an item like this one. */
  modded?: boolean;
  /** For more than its kind is known for. */
  tags?: string;
  notes?: string;
  /** With a picture of its card, below the site's own page. */
  pictured?: boolean;
}

// biome-ignore format: rows of a table
const SHARED_CODES: SharedCode[] = [
  { id: 504, seed: 19, creator: "fernhollow", votes: 3, notes: "Found it today." },
  { id: 501, seed: 20, level: 40, creator: "Tin Harrow", votes: 1 },

  // The same code as in the list above.
  { id: 13, creator: "fernhollow", votes: 412, pictured: true, dlc: "Gilded Glory" },
  { id: 24, creator: "OldKettle", votes: 388, pictured: true, dlc: "Stone Demon" },
  { id: 501, creator: "MossAndRust", votes: 256, pictured: true },
  { id: 505, creator: "quietlark", votes: 231, pictured: true, dlc: "Story Pack 1" },
  { id: 13, seed: 21, creator: "Tin Harrow", votes: 198, notes: "The one from my videos. Crouch and hold." },
  { id: 15, seed: 22, creator: "fernhollow", votes: 187, tags: "boss", dlc: "Bounty Pack 3" },
  { id: 9, seed: 23, creator: "quietlark", votes: 164, notes: "Carried me through the whole story." },
  { id: 3, seed: 24, creator: "MossAndRust", votes: 140, dlc: "Base Game" },
  { id: 5, seed: 25, creator: "Bramblewick", votes: 133, dlc: "Vault of the Damned" },
  { id: 502, seed: 26, creator: "OldKettle", votes: 121, tags: "farming" },
  { id: 503, seed: 27, creator: "Tin Harrow", votes: 96, dlc: "Bounty Pack 4" },
  { id: 504, seed: 28, creator: "Bramblewick", votes: 90, tags: "speed" },
  { id: 505, seed: 29, level: 30, creator: "fernhollow", votes: 77, dlc: ["Story Pack 1", "Harmonica"] },
  { id: 13, seed: 30, level: 30, creator: "quietlark", votes: 71, tags: "leveling" },
  { id: 24, seed: 31, level: 30, creator: "quietlark", votes: 64, tags: "leveling" },
  { id: 15, seed: 32, level: 30, creator: "MossAndRust", votes: 52, tags: "leveling" },
  { id: 9, seed: 33, level: 10, creator: "Bramblewick", votes: 40, tags: "leveling" },
  { id: 3, seed: 34, level: 10, creator: "Bramblewick", votes: 38, tags: "leveling" },
  { id: 13, seed: 35, parts: "{1} {2}", name: "Thornwick", creator: "Tin Harrow", votes: 12 },
  { id: 502, seed: 36, level: 20, creator: "MossAndRust", votes: 5 },

  { id: 501, seed: 51, parts: "{1} {2} {3} {506:[1 1 1 1 1]}", name: "Mossy Plated Plated Plated Plated Hedgehold",
    creator: "Tin Harrow", votes: 305, modded: true, notes: "Five plates. The game lets you wear it." },
  { id: 13, seed: 52, parts: "{1} {2} {3} {3} {3} {3} {4} {5}", creator: "OldKettle", votes: 274, modded: true,
    notes: "Four grips. It holds you." },
  { id: 24, seed: 53, parts: "{1} {2} {3} {3} {3} {3} {3} {3}", creator: "OldKettle", votes: 219, modded: true,
    dlc: "Non-obtainable" },
  { id: 15, seed: 54, parts: "{1} {2} {3} {3} {3} {3}", name: "Weighty Longtide", creator: "fernhollow", votes: 150,
    modded: true },
  { id: 9, seed: 55, parts: "{1} {2} {3} {3} {3} {3}", name: "Weighty Milestone", creator: "Bramblewick", votes: 88,
    modded: true },
  { id: 5, seed: 56, parts: "{1} {2} {3} {3} {3} {3}", name: "Weighty Fencepost", creator: "quietlark", votes: 47,
    modded: true },
  { id: 3, seed: 57, parts: "{1} {2} {3} {3} {3} {3}", name: "Weighty Larkwhistle", creator: "MossAndRust", votes: 19,
    modded: true },
];

/** The code site's list, as it tells it; the newest ones come first. */
export const siteCodes = SHARED_CODES.map(({ id, creator, votes, dlc, modded, pictured, ...more }) => {
  const { serial, manufacturer, tags, notes, ...code } = inventedCode(id, more);
  return {
    ...code,
    base85: serial,
    category: manufacturer || "Classmod",
    creator,
    votes,
    listing: modded ? "Modded" : "Legit",
    brevane_validator: modded ? "fail" : "pass",
    ...(dlc && { dlc }),
    ...(pictured && { image: `pictures/${id}.jpg` }),
    tags: [tags, more.tags].flatMap((list) => list?.split(", ") ?? []),
    notes: more.notes ?? notes,
  };
});

/** The copy that ships is a little older. */
export const sharedCodes = siteCodes.slice(2);

/** The maker of the application has put them together. */
export const customCodes = [3, 13, 501, 503].map((id, place) => ({
  ...inventedCode(id, { level: 1, seed: 80 + place }),
  creator: "Starter set",
  tags: "starter",
  notes: "For a character who has just set out.",
}));
