import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { remembered } from "../../../shared/remembered.ts";
import type { ActorCatalog, ActorMetadata, SpawnMetadata } from "./actor_catalog.ts";
import {
  devActorDerivedLabel,
  devActorLooksLikeCharacter,
  devActorLooksLikeInteractiveObject,
} from "./actor_names.ts";

export const ALL = "All";
export const CHARACTERS = "Characters";
export const INTERACTIVE_OBJECTS = "Interactive Objects";
export const LOOT_REFERENCE = "Loot Reference";
export const IO_SPAWN_CATALOG = "IO Spawn Catalog";
const OTHER = "Other / Uncategorized";

/** What is known of one actor. An actor that nobody knows has a key all the same. */
export interface Actor {
  key: string;
  /** As the game calls it; empty when the catalog does not say. */
  displayName: string;
  /** As the Example List calls it; empty when it is not there. */
  referenceLabel: string;
  derivedLabel: string;
  metadata: ActorMetadata;
  spawn: SpawnMetadata;
  categories: readonly string[];
  primaryCategory: string;
  boss: "" | "Boss" | "True boss";
}

const keysIn = (list: readonly unknown[]): string[] => list.map((key) => textOf(key)).filter(Boolean);

/** What a member of the file says of each actor, in its order. */
function byActor<Value>(member: unknown, read: (value: unknown) => Value): Map<string, Value> {
  const entries = Object.entries(recordOf(member)).map(([key, value]) => [key.trim(), read(value)] as const);
  return new Map(entries.filter(([key]) => key));
}

const readText = (value: unknown): string => textOf(value);

/** What is no record says nothing. */
const readDetails = <Details extends object>(value: unknown): Details =>
  (isRecord(value) ? value : {}) as Details;

const saysAnything = (details: object): boolean => Object.keys(details).length > 0;

/** Reads the catalog's file, which may hold anything. */
export function knownActors(catalog: ActorCatalog) {
  const categories = new Map<string, ReadonlySet<string>>();
  const filedUnder = new Map<string, string[]>();
  for (const [category, list] of Object.entries(recordOf(catalog.categories))) {
    if (!Array.isArray(list)) continue;
    const members = new Set(keysIn(list));
    categories.set(category, members);
    if (category === ALL) continue;
    for (const key of members) filedUnder.set(key, [...(filedUnder.get(key) ?? []), category]);
  }
  const displayNames = byActor(catalog.display_names, readText);
  const examples = byActor(catalog.favorites, readText);
  const metadata = byActor(catalog.actor_metadata, readDetails<ActorMetadata>);
  const spawnMetadata = byActor(catalog.spawn_metadata, readDetails<SpawnMetadata>);

  const categoriesOf = (key: string, about: ActorMetadata, spawn: SpawnMetadata): string[] => [
    ...new Set([
      ...(filedUnder.get(key) ?? []),
      ...(about.reference_display_name && devActorLooksLikeCharacter(key) ? [CHARACTERS] : []),
      ...(saysAnything(spawn) && devActorLooksLikeInteractiveObject(key) ? [INTERACTIVE_OBJECTS] : []),
      ...(saysAnything(about) ? [LOOT_REFERENCE] : []),
      ...(saysAnything(spawn) ? [IO_SPAWN_CATALOG] : []),
    ]),
  ];

  function describe(key: string): Actor {
    const about = metadata.get(key) ?? {};
    const spawn = spawnMetadata.get(key) ?? {};
    const own = categoriesOf(key, about, spawn);
    const telling = own.find((category) => category !== LOOT_REFERENCE && category !== IO_SPAWN_CATALOG);
    return {
      key,
      displayName: displayNames.get(key) ?? "",
      referenceLabel: examples.get(key) ?? "",
      derivedLabel: devActorDerivedLabel(key),
      metadata: about,
      spawn,
      categories: own,
      primaryCategory: telling ?? own[0] ?? OTHER,
      boss: about.is_true_boss ? "True boss" : about.is_boss ? "Boss" : "",
    };
  }

  return {
    devActor: remembered(describe),
    /** How lists name and sort it: "Thornback | Char_Thornback". */
    devActorLabel(key: string): string {
      const name = displayNames.get(key);
      return name ? `${name} | ${key}` : key;
    },
    keys: new Set(
      [...categories.values(), displayNames, examples, metadata, spawnMetadata].flatMap((part) => [
        ...part.keys(),
      ]),
    ),
    categories,
    /** The Example List, in its order. */
    examples: [...examples.keys()],
    /** Which actors the metadata knows. */
    inMetadata: [...metadata.keys()],
    inSpawnMetadata: [...spawnMetadata.keys()],
  };
}
