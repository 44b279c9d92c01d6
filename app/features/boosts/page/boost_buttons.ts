/** The buttons that name one command each (`data-action`): whom it reaches, and what it asks first. */

import { onPress, type PressedCommand, pressCommand } from "../../../page/actions/action_buttons.ts";
import { type ChosenRoute, type Command, refuse } from "../../../page/actions/command.ts";
import { askPlayer, type Question } from "../../../page/actions/dialogs.ts";
import { flipOnce } from "../../../page/actions/flips.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { once } from "../../../page/controls/clicks.ts";
import { boosts, partyActions } from "../../../shared/named_player_commands.ts";
import {
  namesReached,
  partyState,
  toBoostScope,
  toNamedPlayerIfAny,
  toPartyScope,
  toWhomItIsFor,
} from "../../party/page/index.ts";
import { uvhRun } from "./boost_fields.ts";
import { applyDebugCamFromStatus } from "./debug_camera.ts";
import { applyDeletedBackpackFromStatus } from "./deleted_backpack.ts";
import { maxAll } from "./max_all.ts";

type Sending = Omit<PressedCommand, "action"> & { once?: true };

const BACKPACK_MS = 60_000;

const lateJoin: Sending = {
  payload: () => (partyState.selectedTarget ? { target_player: partyState.selectedTarget } : {}),
  route: toNamedPlayerIfAny,
};

/** The game's own switches. */
const toSwitch: ChosenRoute = {
  atClick: () => flipOnce(toWhomItIsFor.atClick(), partyState.selectedTarget),
};

const asking = (title: string, text: string): { question: () => Question } => ({
  question: () => ({ title, text, confirm: title }),
});

/** Asks by name: the choice of players may have been made on another page. */
const askingForParty = (title: string, textFor: (names: string) => string): ChosenRoute => ({
  atClick() {
    const { boostTargetScope: scope } = partyState;
    const route = toPartyScope.atClick();
    const names = () => namesReached(scope).join(", ");
    return async (command) => {
      const asked = names();
      const isMeant = !asked || (await askPlayer({ title, text: textFor(asked), confirm: title }));
      if (!isMeant) return refuse(command, "Cancelled.");
      return names() === asked ? route(command) : refuse(command, HAS_CHANGED);
    };
  },
});

const HAS_CHANGED = "Not sent: the party has changed meanwhile.";

const each = (sending: Sending, ...actions: string[]) => actions.map((action) => [action, sending] as const);

/**
 * What the player carries whom the game has named for the command, for it to remember when it takes that away. Anything
 * less than his whole backpack is an error: what is not remembered can't be given back.
 */
async function captureBackpackSerials(player: string): Promise<{ serials: string[] }> {
  const { readInventory, serialsOf } = await import("../../inventory/page/index.ts");
  const read = await readInventory(player);
  if (!read.isComplete) {
    throw new Error(
      read.message
        ? `The backpack could not be read first: ${read.message}`
        : "The backpack could not be read first.",
    );
  }
  if (!read.backpack.length) throw new Error("The backpack is empty already.");
  if (read.truncated)
    throw new Error("The backpack holds more than the game lists, so it can't be remembered.");
  return { serials: [...new Set(serialsOf([...read.equipped, ...read.backpack]))] };
}

/** The inventory on show would be of yesterday. Of several players some may have been reached where the whole failed. */
const andReadInventory = (payload: Command["payload"] = {}): ChosenRoute => ({
  atClick() {
    const route = toPartyScope.atClick();
    return async (command) => {
      const result = await route({ ...command, payload });
      const { refreshInventory } = await import("../../inventory/page/index.ts");
      void refreshInventory();
      return result;
    };
  },
});

const mapReveal = stopSwitch();

/** The later of two rows holds. */
const sendings: ReadonlyMap<string, Sending> = new Map([
  ...each(maxAll, "max_all"),
  ...each({ route: toBoostScope }, ...boosts),
  ...each({ route: toPartyScope }, ...partyActions),
  ...each(
    // The second time, there would be nothing left to remember.
    { route: andReadInventory(captureBackpackSerials), waitMs: BACKPACK_MS, once: true },
    "chaos_empty_backpack",
  ),
  ...each(
    {
      route: askingForParty(
        "Drop Backpack",
        (names) => `Drop the whole backpack of ${names}? Anybody can pick up what lies on the ground.`,
      ),
    },
    "chaos_drop_backpack_targeted",
  ),
  ...each(
    asking("Drop My Backpack", "Drop your whole backpack? Anybody can pick up what lies on the ground."),
    "chaos_drop_backpack",
  ),
  ...each({ route: andReadInventory(), waitMs: BACKPACK_MS }, "chaos_undo_empty_backpack"),
  ...each(
    { route: uvhRun.toBegin },
    ...[1, 2, 3, 4, 5, 6, 7].map((rank) => `uvh_boost_tier_${rank}`),
    "uvh_boost_all",
    "uvh_boost_resume",
  ),
  ...each({ route: uvhRun.toStop }, "uvh_boost_cancel"),
  ...each({ route: mapReveal.toBegin }, "party_reveal_start"),
  ...each({ route: mapReveal.toStop }, "party_reveal_abort"),
  ...each({ route: toSwitch }, "devperk_5", "devperk_6"),
  ...each(lateJoin, "load_character_late_join", "select_character_late_join"),
  ...each(
    asking(
      "Clear Deleted Backpack Memory",
      "The items of emptied backpacks can't be given back after that. Forget them?",
    ),
    "chaos_clear_empty_backpack_memory",
  ),
  ...each(
    asking("Reset Skill Tree", "Reset your character's skill tree? Its points have to be spent anew."),
    "reset_skills",
  ),
]);

function pressBoost(button: HTMLElement, event: MouseEvent): unknown {
  const { action = "" } = button.dataset;
  const { once: isOnce, ...sending } = sendings.get(action) ?? {};
  const press = () =>
    pressCommand(button, {
      action,
      route: toWhomItIsFor,
      show(reply) {
        applyDebugCamFromStatus(reply);
        applyDeletedBackpackFromStatus(reply);
      },
      ...sending,
    });
  return (isOnce ? once(press) : press)(button, event);
}

export function wireBoostButtons(): void {
  onPress("[data-action]", pressBoost);
  offerPin("[data-action]", ({ dataset }) => ({ action: dataset.action ?? "" }));
}
