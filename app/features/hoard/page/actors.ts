/** What a hoard is made of: the spawner's actors, and which of them are enemies. */

import { html, nothing } from "lit-html";
import { icon } from "../../../page/workspace/icons.ts";
import { actorState, devActors } from "../../dev_spawner/page/index.ts";
import { filterEnemyActors } from "../shared/index.ts";

let sorted: { by: ReturnType<typeof devActors>; enemies: readonly string[] } | undefined;

/** Worked out once for each catalog. */
export function hoardEnemyActors(): readonly string[] {
  const by = devActors();
  if (sorted?.by !== by) {
    const enemies = filterEnemyActors(by.devAllKnownActors(), actorState.devSpawnerCatalog ?? {});
    sorted = { by, enemies };
  }
  return sorted.enemies;
}

/** Several may share a name: below it stands what the game knows each by. */
export function actorName(actor: string) {
  const { boss, displayName } = devActors().devActor(actor);
  return html`${boss ? icon("boss") : nothing}<span class="hoard-name">
      <span class="cut">${displayName || actor}</span>
      ${displayName ? html`<span class="small quiet cut late">${actor}</span>` : nothing}
    </span>`;
}
