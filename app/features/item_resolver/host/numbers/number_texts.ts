const MOST_DIGITS = 6;

const FORMATS = Array.from(
  { length: MOST_DIGITS + 1 },
  (_, digits) => new Intl.NumberFormat("en-US", { maximumFractionDigits: digits }),
);

/** A number as cards write it: "1,234.5", with at most so many digits after the point. */
export function written(value: number, digits = 0): string {
  const held = Math.min(Math.max(Math.trunc(digits), 0), MOST_DIGITS);
  return FORMATS[held]?.format(value) ?? "";
}
