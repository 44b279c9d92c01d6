import { isRecord } from "../../../shared/plain_data.ts";
import { devNormalizeSearch } from "./actor_names.ts";
import type { Actor } from "./known_actors.ts";

function devMetadataSearchText({ metadata, spawn }: Pick<Actor, "metadata" | "spawn">): string {
  const { dedicated_drop: drop, itempool_lists: pools } = metadata;
  return [
    ...[metadata.reference_display_name, metadata.display_key, metadata.true_boss_actor],
    ...[metadata.parent_actor, metadata.balance_row, metadata.ai_path, metadata.ai_category],
    ...[metadata.source_file, spawn.label, spawn.source_category, spawn.browser_category],
    ...[spawn.command, spawn.source],
    ...(isRecord(drop) ? Object.values(drop) : [drop]),
    ...(Array.isArray(pools) ? pools : []),
    metadata.is_boss && "boss",
    metadata.is_true_boss && "true boss",
  ]
    .filter(Boolean)
    .join(" ");
}

/** Found by its words, and also where the player leaves out the blanks between them. */
export function devActorSearchText(actor: Actor, ownLabel = ""): string {
  const { key, displayName, referenceLabel, derivedLabel, categories } = actor;
  const names = [key, displayName, referenceLabel, ownLabel, derivedLabel, ...categories];
  const words = devNormalizeSearch([...names, devMetadataSearchText(actor)].join(" "));
  return `${words} ${words.replaceAll(" ", "")}`;
}
