/** Where the game puts what is spawned; one setting for item pools and for everything else. */

import { pressCommand } from "../../../page/actions/action_buttons.ts";
import { outcomeOf } from "../../../page/actions/command.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { actionSucceeded, failedReply, unwrapActionData } from "../../../page/game/replies.ts";
import { isStatusLate } from "../../../page/game/status.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { stateSlice } from "../../../page/state.ts";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { partyState } from "./party_state.ts";
import { spokenLabel } from "./spoken_label.ts";

const WORDS: Readonly<Record<string, string>> = {
  local: "me",
  selected: "named player",
  party: "other party member",
  npc_nearest: "nearest NPC",
};

const WAIT_MS = 15_000;

export const { boostSpawnAnchor } = elementGroup({ boostSpawnAnchor: "select" });

const placeState = stateSlice({
  /** As the game has last told; empty while it has not. */
  gameSpawnAnchor: "",
  /** Choices that the game has not answered yet. */
  spawnAnchorChoices: 0,
});

/** When the game last took a choice. */
let takenAt = Number.NEGATIVE_INFINITY;

export const currentSpawnAnchor = (): string => boostSpawnAnchor.value || "local";

export const spawnAnchorLabel = (anchor: string): string => WORDS[anchor] ?? "me";

/** As the page's menus say it, in the user's language. */
export function spawnPlaceInWords(): string {
  const place = boostSpawnAnchor.selectedOptions[0]?.textContent ?? "";
  const who = currentSpawnAnchor() === "selected" ? ` (${spokenLabel(partyState.selectedTarget)})` : "";
  return `${ZorvTranslateUi.text("Spawn near")}: ${place}${who}`;
}

const knownAnchor = (anchor: unknown): string =>
  typeof anchor === "string" && Object.hasOwn(WORDS, anchor) ? anchor : "local";

/** A list that the user has open is left alone. After any choice, also of the same, the browser reads all fields. */
function showSpawnAnchor(anchor: string): void {
  if (boostSpawnAnchor === document.activeElement || boostSpawnAnchor.value === anchor) return;
  boostSpawnAnchor.value = anchor;
}

export function takeSpawnAnchor({ spawn_anchor }: BridgeStatus): void {
  if (!spawn_anchor || placeState.spawnAnchorChoices || isStatusLate(takenAt)) return;
  placeState.gameSpawnAnchor = knownAnchor(spawn_anchor);
  showSpawnAnchor(placeState.gameSpawnAnchor);
}

const choiceOf = (anchor: string) => ({ spawn_anchor: anchor, anchor });

function takeReply(reply: unknown, anchor: string): void {
  if (!actionSucceeded(reply)) return;
  takenAt = performance.now();
  placeState.gameSpawnAnchor = knownAnchor(textOf(recordOf(reply).spawn_anchor) || anchor);
}

/** `list` is where the player has chosen it. */
export async function setSpawnAnchor(chosen: string, list: Element = boostSpawnAnchor): Promise<void> {
  const anchor = knownAnchor(chosen);
  showSpawnAnchor(anchor);
  placeState.spawnAnchorChoices++;
  await pressCommand(list, {
    action: "dev_spawner_set_anchor",
    payload: () => choiceOf(anchor),
    waitMs: WAIT_MS,
    show(reply) {
      takeReply(reply, anchor);
      const isLatest = placeState.spawnAnchorChoices === 1;
      if (isLatest && actionSucceeded(reply)) showSpawnAnchor(placeState.gameSpawnAnchor);
    },
  });
  placeState.spawnAnchorChoices--;
}

/**
 * In a turn: what the player reads is where things appear, also after a choice that the game has refused. Gives why the
 * game would put them elsewhere.
 */
export async function placeNear(anchor: string): Promise<string> {
  const { gameSpawnAnchor: known } = placeState;
  if (!known || known === anchor) return "";
  const result = await bridgeAction("dev_spawner_set_anchor", choiceOf(anchor), WAIT_MS).catch((error) =>
    failedReply(messageOf(error)),
  );
  takeReply(unwrapActionData(result), anchor);
  return actionSucceeded(result) ? "" : outcomeOf(result).text;
}
