/** What the player may put into the in-game Quick Menu, with the actor and the numbers of the moment. */

import { keepRoomForAnswers } from "../../../page/actions/answer_place.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { devSpawnerPin } from "./payload.ts";

let nameOf = (actor: string): string => actor;

/** The catalog comes later than the pins. */
export function nameActorsBy(lookup: (actor: string) => string): void {
  nameOf = lookup;
}

const ofActor =
  (without: string) =>
  ({ dev_ai_name, dev_actor_name }: Payload): string =>
    nameOf(textOf(dev_ai_name, dev_actor_name)) || without;

const SLOT_LABELS: Readonly<Record<string, (payload: Payload) => string>> = {
  dev_spawner_spawnai: ofActor("Spawn Actor"),
  dev_spawner_spawn: ofActor("Spawn Template"),
  dev_spawner_lostloot: () => "Spawn Lost Loot",
  dev_spawner_activate_last: () => "Activate Last Spawn",
  dev_spawner_clear: () => "Clear Spawned Actors",
};

/** What comes with the page's first opening, or with a click, would move it. */
export const keepRoomForSpawner = (): void =>
  keepRoomForAnswers("[data-dev-spawner-action], #devLogoUseSelectedBtn, #devRefreshLogBtn");

export const spawnerPins: PageFeature = {
  name: "spawner pins",
  wire() {
    keepRoomForSpawner();
    for (const [action, slotLabel] of Object.entries(SLOT_LABELS)) {
      const payload = () => devSpawnerPin(action);
      offerPin(`[data-dev-spawner-action="${action}"]`, { action, payload, slotLabel });
    }
  },
};
