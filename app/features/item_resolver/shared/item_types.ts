/** The game's item tables have labels such as "VLA_SM": the maker's code comes first, the kind's last. */

export interface ItemTypeInfo {
  /** The label as it is written. */
  set: string;
  /**
   * Empty for class mods, and where no code of the label is a maker's.
   */
  manufacturer: string;
  type: string;
  /**
   * Filled for class mods only.
   */
  character_class: string;
}

/**
 * The keys are in upper case because labels are raised to it before the lookup.
 */
export const MAKER_PREFIXES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    DAD: "Daedalus",
    JAK: "Jakobs",
    ORD: "Order",
    TED: "Tediore",
    TOR: "Torgue",
    VLA: "Vladof",
    MAL: "Maliwan",
    BOR: "Ripper",
    RIP: "Ripper",
    COV: "CoV",
    ATL: "Atlas",
    HYP: "Hyperion",
    C4SH: "C4SH",
  }),
);

/**
 * Shared by the suffixes, the hints and the gun types: if the spellings differed, heavy guns would
 * fall under "Other".
 */
const HEAVY_GUN = "Heavy Gun Ordnance";

/**
 * A key may span several codes joined by "_", as `typeOf` looks up whole tails of a label.
 */
const TYPE_SUFFIXES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    PS: "Pistol",
    SG: "Shotgun",
    AR: "Assault Rifle",
    SM: "SMG",
    SMG: "SMG",
    SR: "Sniper",
    HW: HEAVY_GUN,
    HEAVY: HEAVY_GUN,
    SHIELD: "Shield",
    ARMOR_SHIELD: "Shield",
    ENERGY_SHIELD: "Shield",
    GADGET: "Ordnance",
    GRENADE_GADGET: "Ordnance",
    TURRET_GADGET: "Ordnance",
    HEAVY_WEAPON_GADGET: "Ordnance",
    TERMINAL_GADGET: "Ordnance",
    TERMINAL_BARRIER: "Ordnance",
    BARRIER: "Ordnance",
    ORDNANCE: "Ordnance",
    ENHANCEMENT: "Enhancement",
    REPAIR_KIT: "Repkit",
    REPKIT: "Repkit",
  }),
);

/** For labels that do not end in a kind's code. The first that fits counts. */
const TYPE_HINTS: readonly [hint: RegExp, type: string][] = [
  [/repair_kit|repkit/, "Repkit"],
  [/enhancement/, "Enhancement"],
  [/_gadget|terminal_barrier/, "Ordnance"],
  [/shield/, "Shield"],
  [/weapon_meathead|meathead_/, HEAVY_GUN],
];

/**
 * Keyed by what is left of a lower-case label without its class mod marker.
 */
const CLASS_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    siren: "Siren",
    dark_siren: "Siren",
    forgeknight: "Paladin",
    paladin: "Paladin",
    exo_soldier: "Exo Soldier",
    gravitar: "Gravitar",
    ai: "AI",
    c4sh: "C4SH",
    robodealer: "C4SH",
    corpohacker: "Loveless",
    corpo_hacker: "Loveless",
    hacker: "Loveless",
    loveless: "Loveless",
  }),
);

/** No label says "Heavy Weapon"; the type line of a gun's card may. */
export const GUN_TYPES: ReadonlySet<string> = new Set([
  "Pistol",
  "Shotgun",
  "Assault Rifle",
  "SMG",
  "Sniper",
  "Heavy Weapon",
  HEAVY_GUN,
]);

const GEAR_CATEGORIES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    Shield: "Shields",
    Ordnance: "Ordnance",
    Repkit: "Repkits",
    Enhancement: "Enhancements",
    Classmod: "Class Mods",
  }),
);

/**
 * Outer spaces don't matter but case does: "SMG" gives "Guns", "smg" gives "Other".
 */
export function categoryForType(type: string): string {
  const name = type.trim();
  return GUN_TYPES.has(name) ? "Guns" : (GEAR_CATEGORIES.get(name) ?? "Other");
}

export function typeInfoFromLabel(label: string): ItemTypeInfo {
  const set = label.trim();
  const slug = set.toLowerCase();
  // This comes before the search for makers: in "classmod_c4sh" the class would otherwise be read
  // as the maker C4SH.
  if (/classmod|class_mod/.test(slug)) {
    return { set, manufacturer: "", type: "Classmod", character_class: classOf(slug) };
  }
  const codes = set
    .toUpperCase()
    .split(/[_\s]+/)
    .filter(Boolean);
  return { set, manufacturer: makerOf(codes), type: typeOf(codes, slug), character_class: "" };
}

/**
 * "classmod_dark_siren" leaves "dark_siren", which is listed as "Siren". An unlisted "new_hero"
 * becomes "New Hero", and a bare "classmod" gives an empty class.
 */
function classOf(slug: string): string {
  const tail = slug
    .replace("classmod", "")
    .replace("class_mod", "")
    .replace(/^_+|_+$/g, "");
  return CLASS_NAMES.get(tail) ?? titleFromSlug(tail);
}

/**
 * The first code that fits counts, wherever it stands. Codes that merely begin with "BOR", such as
 * "BORG", mean Ripper too.
 */
function makerOf(codes: readonly string[]): string {
  for (const code of codes) {
    const maker = MAKER_PREFIXES.get(code) ?? (code.startsWith("BOR") ? "Ripper" : "");
    if (maker) return maker;
  }
  return "";
}

function typeOf(codes: readonly string[], slug: string): string {
  // The longest code first: "HEAVY_WEAPON_GADGET" is a gadget, not a heavy gun.
  const tails = codes.map((_, at) => codes.slice(at + 1).join("_"));
  // "VLA_SM" gives the tails "SM" and "", then its first code "VLA"; "SM" is found first. The
  // first code is tried last, for labels of a single word such as "Enhancement", whose only tail
  // is empty.
  const code = [...tails, codes[0] ?? ""].find((tail) => TYPE_SUFFIXES.has(tail));
  if (code) return TYPE_SUFFIXES.get(code) ?? "";
  // The hints are in lower case, so they are tested against the slug and not the codes. Without a
  // match the type is empty.
  return TYPE_HINTS.find(([hint]) => hint.test(slug))?.[1] ?? "";
}

/**
 * Underscores, spaces and hyphens all part words, and runs of them leave no gaps:
 * "exo__soldier-smg" becomes "Exo Soldier SMG".
 */
export const titleFromSlug = (slug: string): string =>
  slug
    .split(/[_\s-]+/)
    .filter(Boolean)
    .map((word) =>
      /^(smg|ai|cov)$/i.test(word)
        ? word.toUpperCase()
        : word.charAt(0).toUpperCase() + word.slice(1).toLowerCase(),
    )
    .join(" ");
