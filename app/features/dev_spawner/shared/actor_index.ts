/**
 * All that is asked of the actor catalog, with the player's own favorites in it. The file is read and sorted once;
 * another set of favorites costs next to nothing.
 */

import { isRecord } from "../../../shared/plain_data.ts";
import { remembered } from "../../../shared/remembered.ts";
import type { ActorCatalog } from "./actor_catalog.ts";
import {
  devActorLooksLikeCharacter,
  devActorLooksLikeInteractiveObject,
  devNormalizeSearch,
} from "./actor_names.ts";
import type { DevSpawnerFavorites } from "./dev_spawner_favorites.ts";
import {
  type Actor,
  ALL,
  CHARACTERS,
  INTERACTIVE_OBJECTS,
  IO_SPAWN_CATALOG,
  knownActors,
  LOOT_REFERENCE,
} from "./known_actors.ts";

export const BOSS = "Boss";
export const FAVORITES = "★ Favorites";

export interface ActorIndex {
  devActor(key: string): Actor;
  devActorLabel(key: string): string;
  /** Also where the player's favorites alone know of it. */
  devActorExistsInCatalog(key: string): boolean;
  devAllKnownActors(): readonly string[];
  devCategoryNames(): readonly string[];
  devActorsForCategoryName(category: string): readonly string[];
  /** Those of the actors that the player's words fit. */
  devFindActors(actors: readonly string[], words: string): readonly string[];
}

/** Gives the index for a set of favorites. */
export function readActorCatalog(
  catalog: ActorCatalog,
): (favorites: DevSpawnerFavorites["favorites"]) => ActorIndex {
  const { devActor, devActorLabel, keys, categories, ...known } = knownActors(catalog);

  const { compare } = new Intl.Collator();
  const sorted = (actors: Iterable<string>): readonly string[] =>
    Array.from(actors, (key) => ({ key, label: devActorLabel(key) }))
      .sort((one, other) => compare(one.label, other.label))
      .map(({ key }) => key);
  const allInFile = sorted(keys);

  /** What these hold beside the file's own lists. */
  const added = new Map([
    [CHARACTERS, known.inMetadata.filter(devActorLooksLikeCharacter)],
    [INTERACTIVE_OBJECTS, known.inSpawnMetadata.filter(devActorLooksLikeInteractiveObject)],
    [LOOT_REFERENCE, known.inMetadata],
    [IO_SPAWN_CATALOG, known.inSpawnMetadata],
  ]);
  const listOf = remembered((category: string): readonly string[] => {
    const members = new Set([...(categories.get(category) ?? []), ...(added.get(category) ?? [])]);
    return allInFile.filter((actor) => members.has(actor));
  });
  const bosses = known.examples.filter((actor) => devActor(actor).boss);

  const categoryNames = [
    ...new Set([
      BOSS,
      FAVORITES,
      ...(categories.has(ALL) ? [ALL] : []),
      ...categories.keys(),
      ...(known.inMetadata.length ? [LOOT_REFERENCE] : []),
      ...(known.inSpawnMetadata.length ? [IO_SPAWN_CATALOG] : []),
    ]),
  ];

  const searchTextOf = remembered((actor: string) => devActorSearchText(devActor(actor)));

  return (favorites) => {
    const own = new Map(
      Object.entries(favorites).map(([actor, { label }]) => [
        actor,
        devActorSearchText(devActor(actor), label),
      ]),
    );
    const unknown = [...own.keys()].filter((actor) => !keys.has(actor));
    const all = unknown.length ? sorted([...allInFile, ...unknown]) : allInFile;
    const special = new Map([
      [ALL, all],
      [BOSS, bosses],
      [FAVORITES, all.filter((actor) => own.has(actor))],
    ]);
    return {
      devActor,
      devActorLabel,
      devActorExistsInCatalog: (key) => keys.has(key.trim()) || own.has(key.trim()),
      devAllKnownActors: () => all,
      devCategoryNames: () => categoryNames,
      devActorsForCategoryName: (category) => special.get(category) ?? listOf(category),
      devFindActors(actors, words) {
        const query = devNormalizeSearch(words);
        if (!query) return actors;
        return actors.filter((actor) => (own.get(actor) ?? searchTextOf(actor)).includes(query));
      },
    };
  };
}

function devMetadataSearchText({ metadata, spawn }: Pick<Actor, "metadata" | "spawn">): string {
  const { dedicated_drop: drop, itempool_lists: pools } = metadata;
  return [
    metadata.reference_display_name,
    metadata.display_key,
    metadata.true_boss_actor,
    metadata.parent_actor,
    metadata.balance_row,
    metadata.ai_path,
    metadata.ai_category,
    metadata.source_file,
    spawn.label,
    spawn.source_category,
    spawn.browser_category,
    spawn.command,
    spawn.source,
    ...(isRecord(drop) ? Object.values(drop) : [drop]),
    ...(Array.isArray(pools) ? pools : []),
    metadata.is_boss && "boss",
    metadata.is_true_boss && "true boss",
  ]
    .filter(Boolean)
    .join(" ");
}

/** Found by its words, and also where the player leaves out the blanks between them. */
function devActorSearchText(actor: Actor, ownLabel = ""): string {
  const { key, displayName, referenceLabel, derivedLabel, categories } = actor;
  const names = [key, displayName, referenceLabel, ownLabel, derivedLabel, ...categories];
  const words = devNormalizeSearch([...names, devMetadataSearchText(actor)].join(" "));
  return `${words} ${words.replaceAll(" ", "")}`;
}
