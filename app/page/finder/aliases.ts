import { workspaceEnabled } from "../workspace/workspace.ts";

/**
 * What players call tabs and panels that the page calls otherwise. Controls have such words in their markup, in
 * `data-search-aliases`.
 */
const APP_FINDER_ALIASES: Readonly<Record<string, readonly string[]>> = {
  "boost-weapon-tests": ["weapons farming controls", "weapon cheats"],
  "combat-skill-tests": ["survival skills farming controls", "god mode"],
  "combat-tuning": ["combat tuning", "combat resource tuning"],
  "boost-cheats": ["combat cheats"],
  "boost-target": ["connection scope", "player scope"],
  "boost-serial": ["serial rewards", "give item", "item code", "item codes"],
  "boost-inventory": ["backpack bank size", "inventory capacity"],
  "boost-levels": ["xp", "experience"],
  boosting: ["boost"],
  "quick-menu": ["qm", "f7", "quick menu editor", "slots"],
  "boost-essentials": workspaceEnabled
    ? ["home", "start", "tools"]
    : ["instant drops", "instant holds", "third person", "tpc"],
  "move-interaction": ["instant drops", "instant holds"],
  "boost-debug": ["camera", "third person", "tpc"],
  "boost-combat-xp": ["cxp", "combat xp", "xp multiplier"],
  "travel-main": ["maps", "stations"],
  "travel-xyz": ["xyz", "location bookmark", "coords", "teleport save", "farm spot"],
  "serial-bookmarks": ["serial bookmarks", "saved serials"],
  "serial-tools-main": ["decode"],
  "serial-validator": ["validator"],
  "hoard-builder": ["hoard", "waves", "enemy waves", "raid"],
  "map-travel": ["travel", "maps", "stations"],
  "player-movement": ["movement"],
  "item-pool": ["item pool", "itempool", "pools"],
  "dev-spawner": ["spawn", "qln", "barrel logo", "actors"],
  "mobile-gateway": ["phone", "apk", "qr pair", "mobile"],
  "tarv-editor": ["tarv editor", "parts", "qeb"],
  "bl4-codes": ["codes", "lootlemon", "legit"],
  inventory: ["backpack", "equipped", "serials"],
  "serial-tools": ["serial tools", "decode", "validator"],
  updates: ["update", "download", "version"],
  activity: ["activity log", "history"],
  report: ["report", "feedback"],
  credits: ["credits", "contributors", "licenses", "community"],
};

export const aliasesOf = (id: string): readonly string[] => APP_FINDER_ALIASES[id] ?? [];
