/** What a hoard is made of: the spawner's actors, and which of them are enemies. */

import { actorState, bossesFirst, devActors } from "../../dev_spawner/page/index.ts";
import { filterEnemyActors } from "../shared/index.ts";

let sorted: { by: ReturnType<typeof devActors>; enemies: readonly string[] } | undefined;

/** Worked out once for each catalog. */
export function hoardEnemyActors(): readonly string[] {
  const by = devActors();
  if (sorted?.by !== by) {
    const enemies = filterEnemyActors(by.devAllKnownActors(), actorState.devSpawnerCatalog ?? {});
    sorted = { by, enemies: bossesFirst(enemies) };
  }
  return sorted.enemies;
}

/** What the game calls it; its own name where the catalog does not know that. */
export function nameOf(actor: string): string {
  return devActors().devActor(actor).displayName || actor;
}
