/** Tells the enemies that players fight from all else that the game can spawn. */

import { recordOf, textOf } from "../../../shared/loose_values.ts";

/** What is read here of the actor catalog; all of it may be missing. */
interface EnemyCatalog {
  /** Names by category; the one that counts is "Characters". */
  categories?: Readonly<Record<string, unknown>>;
  display_names?: Readonly<Record<string, unknown>>;
  actor_metadata?: Readonly<Record<string, unknown>>;
}

/** Also inside a longer word. */
const NEVER_FOUGHT = /audio|payload|gadget|turret|hologram|friendly|civilian|companion/i;

const NOT_FOUGHT = [
  "projectile",
  "grenade",
  "pickup",
  "loot",
  "door",
  "switch",
  "vehicle",
  "mount",
  "climb",
  "grapple",
  "deco",
  "cinematic",
  "vfx",
  "fx",
  "prop",
  "placeable",
  "damageable",
  "interactive",
  "travel",
  "station",
  "mission",
  "quest",
  "player",
  "pet",
  "dummy",
  "test",
];
const SEPARATOR = "[-_.|\\s]";
const IS_NOT_FOUGHT = new RegExp(`(^|${SEPARATOR})(${NOT_FOUGHT.join("|")})(${SEPARATOR}|$)`, "i");

const CHARACTER = /^(char|testchar|ai)_/i;
/** What characters are made from, and those that only talk. */
const NO_FIGHTER = /^(char|ai)_ai$|(^|_)char_npc(_|$)/i;

function enemyTest(catalog: EnemyCatalog) {
  const { categories, display_names, actor_metadata } = catalog;
  const listed: unknown = categories?.Characters;
  const characters = new Set<unknown>(Array.isArray(listed) ? listed : []);

  return (actor: unknown): boolean => {
    const name = textOf(actor);
    const { is_boss, is_true_boss, reference_display_name } = recordOf(actor_metadata?.[name]);
    const words = [name, textOf(display_names?.[name]), textOf(reference_display_name)].join(" ");
    if (!name || NEVER_FOUGHT.test(words) || IS_NOT_FOUGHT.test(words)) return false;
    if (is_boss === true || is_true_boss === true) return true;
    return characters.has(name) && CHARACTER.test(name) && !NO_FIGHTER.test(name);
  };
}

export const isEnemyActor = (actor: unknown, catalog: EnemyCatalog = {}): boolean =>
  enemyTest(catalog)(actor);

export const filterEnemyActors = (actors: readonly string[], catalog: EnemyCatalog = {}): string[] =>
  actors.filter(enemyTest(catalog));

export const ZorvEnemyActorFilter = { isEnemyActor, filterEnemyActors };
