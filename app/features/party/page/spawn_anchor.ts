/** Where the game puts what is spawned; one setting for item pools and for everything else. */

import { pressCommand } from "../../../page/actions/action_buttons.ts";
import { elementGroup } from "../../../page/elements.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { unwrapActionData } from "../../../page/replies.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { partyState } from "./party_state.ts";
import { targetNameFromValue } from "./player_target.ts";

const WORDS: Readonly<Record<string, string>> = {
  local: "me",
  selected: "named player",
  party: "other party member",
  npc_nearest: "nearest NPC",
};

export const { boostSpawnAnchor } = elementGroup({ boostSpawnAnchor: "select" });

export const currentSpawnAnchor = (): string => boostSpawnAnchor.value || "local";

export const spawnAnchorLabel = (anchor: string): string => WORDS[anchor] ?? "me";

/** As the page's menus say it, in the user's language. */
export function spawnPlaceInWords(): string {
  const place = boostSpawnAnchor.selectedOptions[0]?.textContent ?? "";
  const name = currentSpawnAnchor() === "selected" && targetNameFromValue(partyState.selectedTarget);
  return `${ZorvTranslateUi.text("Spawn near")}: ${place}${name ? ` (${name})` : ""}`;
}

/** A list that the user has open is left alone. */
export function showSpawnAnchor(anchor: unknown): string {
  const known = typeof anchor === "string" && Object.hasOwn(WORDS, anchor) ? anchor : "local";
  if (boostSpawnAnchor !== document.activeElement) boostSpawnAnchor.value = known;
  return known;
}

/** `list` is where the player has chosen it. */
export async function setSpawnAnchor(chosen: string, list: Element = boostSpawnAnchor): Promise<void> {
  const anchor = showSpawnAnchor(chosen);
  const result = await pressCommand(list, {
    action: "dev_spawner_set_anchor",
    payload: () => ({ spawn_anchor: anchor, anchor }),
    waitMs: 15_000,
  });
  showSpawnAnchor(recordOf(unwrapActionData(result)).spawn_anchor || anchor);
}
