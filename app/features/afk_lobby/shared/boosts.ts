/** What a guest of the lobby may get. The game knows each boost by its name. */

interface BoostRow {
  name: string;
  /** For a line that says what the lobby gives. */
  given: string;
  /** What the player reads at the number, where he chooses one. */
  amountLabel?: string;
  most?: number;
  /** What it comes to where there is no number to choose. */
  all?: string;
}

/** The highest number that the game's wallet takes. */
const FULL = 2 ** 31 - 1;

export const boosts = [
  { name: "level", given: "Character level", amountLabel: "Target character level", most: 70 },
  { name: "spec", given: "Specialization level", amountLabel: "Target specialization level", most: 701 },
  { name: "sdu", given: "SDUs", all: "3,225" },
  { name: "cash", given: "Cash, on every join", amountLabel: "Cash added per join", most: FULL },
  { name: "eridium", given: "Eridium, on every join", amountLabel: "Eridium added per join", most: FULL },
  {
    name: "keys",
    given: "Keys for cards 1–5",
    amountLabel: "Keys added per card (1–5) per join",
    most: FULL,
  },
  {
    name: "vault_levels",
    given: "Vault card level",
    amountLabel: "Target vault card level (cards 1–5)",
    most: 9999,
  },
  { name: "challenges", given: "Non-UVHM challenges", all: "all" },
  { name: "uvhm", given: "UVHM", all: "1–7" },
  { name: "mayhem", given: "Mayhem rank", amountLabel: "Target Mayhem rank", most: 20 },
  { name: "cosmetics", given: "Cosmetics + vehicles", all: "all" },
  { name: "loot", given: "Items" },
] as const satisfies readonly BoostRow[];

type Boost = (typeof boosts)[number];
type Counted = Extract<Boost, { most: number }>;

export type BoostName = Boost["name"];
export type AmountName = `${Counted["name"]}_amount`;

export const amounts = boosts.flatMap((boost) =>
  "most" in boost
    ? {
        boost: boost.name,
        name: `${boost.name}_amount` as AmountName,
        label: boost.amountLabel,
        most: boost.most,
      }
    : [],
);
