import type { AmountName, BoostName } from "./boosts.ts";

/** All that the player chooses for his lobby. The game takes it as it is, and tells it back while the lobby runs. */
export interface AfkLobbySelection extends Record<BoostName, boolean>, Record<AmountName, number> {
  god_mode: boolean;
  auto_accept: boolean;
  auto_kick: boolean;
  /** Empty while the player has not written any. */
  kick_delay_minutes: number | "";
  /** One name a line. */
  kick_exempt_names: string;
  cleanup_rewards: boolean;
  /** Every listed item, or the guaranteed ones and as many others, drawn anew for each guest. */
  loot_mode: "all" | "random70";
  random_count: number;
  serial_override_level: boolean;
  serial_level: number;
  /** One code a line, as all item lists; a line that comes again is another copy. */
  guaranteed_codes: string;
  codes: string;
}

/** How many items each guest gets, of so many that are listed. */
export const itemsForEach = (
  { loot_mode, random_count }: Pick<AfkLobbySelection, "loot_mode" | "random_count">,
  guaranteed: number,
  pool: number,
): number =>
  loot_mode === "all" ? guaranteed + pool : Math.max(guaranteed, Math.min(random_count, guaranteed + pool));
