/** Each kind of item has one drawing. The page shows it in the colours of the item's rarity. */

/** From dark to light, in equal steps: red, green and blue, in hundredths. */
const SHADES: Readonly<Record<string, readonly [red: string, green: string, blue: string]>> = {
  common: [
    "16 16 26 37 45 54 63 72 81 92 100",
    "18 18 28 39 48 56 65 74 83 93 100",
    "23 23 33 43 52 61 70 79 88 96 100",
  ],
  uncommon: [
    "0 0 1 6 18 29 41 53 66 81 93",
    "19 19 30 40 49 59 68 77 87 95 100",
    "0 0 5 13 24 35 46 57 69 83 94",
  ],
  rare: [
    "0 0 0 4 15 26 38 51 64 78 91",
    "6 6 17 29 39 49 59 69 80 91 100",
    "32 32 44 56 67 77 87 94 98 100 100",
  ],
  epic: [
    "11 11 23 34 44 54 64 74 85 94 100",
    "0 0 4 11 22 34 45 57 69 82 94",
    "32 32 44 56 67 77 87 94 98 100 100",
  ],
  legendary: [
    "22 22 37 52 65 78 91 99 100 100 100",
    "0 0 11 22 33 43 53 63 74 86 97",
    "0 0 0 2 6 15 26 38 51 66 78",
  ],
  pearl: [
    "6 6 17 28 38 48 57 67 77 89 99",
    "18 18 29 40 50 59 68 78 88 96 100",
    "28 28 38 48 56 65 73 82 91 97 100",
  ],
};

const STEPS = 10;

function shadeAt(row: string, lightness: number): string {
  const steps = row.split(" ").map(Number);
  const at = Math.min(Math.floor(lightness * STEPS), STEPS - 1);
  const [from = 0, to = 0] = steps.slice(at, at + 2);
  const part = lightness * STEPS - at;
  const value = Math.round(((from + (to - from) * part) / 100) * 255);
  return value.toString(16).padStart(2, "0");
}

/** As the eye weighs the three. */
const lightnessOf = (colour: string): number =>
  [0.3, 0.59, 0.11].reduce(
    (sum, weight, at) => sum + (weight * Number.parseInt(colour.slice(1 + 2 * at, 3 + 2 * at), 16)) / 255,
    0,
  );

/** The drawing once for each rarity. */
export const inRarityColours = (drawing: string): [rarity: string, drawing: string][] =>
  Object.entries(SHADES).map(([rarity, rows]) => [
    rarity,
    drawing.replace(
      /#[\da-f]{6}\b/g,
      (colour) => `#${rows.map((row) => shadeAt(row, lightnessOf(colour))).join("")}`,
    ),
  ]);
