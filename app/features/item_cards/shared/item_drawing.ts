/** Our drawings of items, one for each kind, in the colours of each rarity. */

/** The first that fits counts. */
const DRAWINGS: readonly [kind: RegExp, drawing: string][] = [
  [/smg|submachine/, "smg"],
  [/assault/, "assault_rifle"],
  [/pistol/, "pistol"],
  [/shotgun/, "shotgun"],
  [/sniper/, "sniper"],
  [/heavy/, "heavy_weapon"],
  [/shield/, "shield"],
  [/ordnance|grenade|gadget/, "ordnance"],
  [/repkit|repair/, "repkit"],
  [/enhancement/, "enhancement"],
  [/class ?mod/, "class_mod"],
];

const SHADES = new Set(["common", "uncommon", "rare", "epic", "legendary", "pearl"]);

/** Whatever lists, codes and the game call its kind; the address stands on the application's own page. */
export function itemDrawing(kind: string, rarity: string): string {
  const [, drawing = "other"] = DRAWINGS.find(([words]) => words.test(kind.toLowerCase())) ?? [];
  const shade = rarity.toLowerCase().replace(/^pearl.*/, "pearl");
  return `/art/items/${drawing}-${SHADES.has(shade) ? shade : "common"}.svg`;
}
