/** What keeps a lobby from being started, in the order in which the player reads it. */

import { grouped } from "../../../page/controls/lines.ts";
import { type AfkLobbySelection, amounts } from "../shared/index.ts";
import type { Loose } from "./fields.ts";

interface Attempt {
  chosen: AfkLobbySelection;
  /** What the game's mod says of itself: an older one lacks some members. */
  lobby: Loose;
  /** The host alone gets everything once. */
  isTest: boolean;
}

interface Check {
  isWrong(attempt: Attempt): boolean;
  message: string;
}

const isWholeFrom = (least: number, most: number, value: unknown): boolean =>
  Number.isInteger(value) && Number(value) >= least && Number(value) <= most;

const isBlank = (text: string): boolean => text.trim() === "";

/** For what an older mod would pass over. */
const needs = (
  supports: string,
  isWanted: (chosen: AfkLobbySelection, attempt: Attempt) => boolean,
  message: string,
): Check => ({
  isWrong: (attempt) => isWanted(attempt.chosen, attempt) && attempt.lobby[supports] !== true,
  message,
});

const amountChecks = amounts.flatMap(({ boost, name, label, most }): Check[] => [
  {
    isWrong: ({ chosen }) => !isWholeFrom(1, most, chosen[name]),
    message: `${label} must be a whole number from 1 to ${grouped(most)}.`,
  },
  needs(
    "boost_amounts_supported",
    (chosen) => chosen[boost] && chosen[name] !== most,
    "Install the updated SDK mod and restart Borderlands 4 before using custom AFK boost amounts.",
  ),
]);

const checks: readonly Check[] = [
  needs(
    "god_mode_supported",
    ({ god_mode }) => god_mode,
    "Install the updated SDK mod before using AFK God Mode.",
  ),
  {
    isWrong: ({ chosen: { loot, codes, guaranteed_codes } }) => loot && isBlank(codes + guaranteed_codes),
    message:
      "Send selected loot is checked, but both loot lists are empty. Add items below or uncheck Send selected loot, then try again. No boosts have started.",
  },
  ...amountChecks,
  needs(
    "host_test_supported",
    (_chosen, { isTest }) => isTest,
    "Install the updated SDK before testing AFK on yourself.",
  ),
  needs(
    "cleanup_rewards_supported",
    ({ cleanup_rewards }) => cleanup_rewards,
    "Install the updated SDK before using reward cleanup.",
  ),
  needs(
    "guaranteed_loot_supported",
    ({ loot, guaranteed_codes }) => loot && !isBlank(guaranteed_codes),
    "Install the updated SDK mod and restart Borderlands 4 before using guaranteed items.",
  ),
  {
    isWrong: ({ chosen: { loot, loot_mode }, lobby: { loot_modes } }) =>
      loot && loot_mode === "random70" && !(Array.isArray(loot_modes) && loot_modes.includes(loot_mode)),
    message: "Install the updated SDK mod and restart Borderlands 4 before using random 70 loot.",
  },
  needs(
    "bulk_loot_password_required",
    ({ loot, loot_mode }) => loot && loot_mode === "all",
    "Install the updated SDK mod and restart Borderlands 4 before using password-protected loot delivery.",
  ),
  needs(
    "random_count_supported",
    ({ loot, loot_mode, random_count }) => loot && loot_mode === "random70" && random_count !== 70,
    "Install the updated SDK mod before changing random delivery size.",
  ),
  needs(
    "mayhem_supported",
    ({ mayhem }) => mayhem,
    "Mayhem requires an updated SDK mod. AFK has not started.",
  ),
  needs(
    "vault_card_levels_supported",
    ({ vault_levels }) => vault_levels,
    "Vault card levels require an updated SDK mod. AFK has not started.",
  ),
  needs(
    "kick_exempt_names_supported",
    ({ auto_kick, kick_exempt_names }) => auto_kick && !isBlank(kick_exempt_names),
    "Protected SHiFT names require an updated SDK mod. Auto-kick has not started.",
  ),
  {
    isWrong: ({ chosen: { auto_kick, kick_delay_minutes }, isTest }) =>
      auto_kick && !isTest && !isWholeFrom(0, 1440, kick_delay_minutes),
    message: "Auto-kick delay must be a whole number from 0 to 1440 minutes.",
  },
  needs(
    "kick_delay_supported",
    ({ auto_kick, kick_delay_minutes }, { isTest }) => auto_kick && !isTest && Number(kick_delay_minutes) > 0,
    "Install the updated SDK mod before using an auto-kick delay.",
  ),
  needs(
    "item_level_override_supported",
    ({ loot, serial_override_level }) => loot && serial_override_level,
    "Install the updated SDK mod and restart Borderlands 4 before overriding AFK item levels.",
  ),
];

/** Empty when the lobby can be started. */
export const startProblem = (attempt: Attempt): string =>
  checks.find(({ isWrong }) => isWrong(attempt))?.message ?? "";
