/** What the player has chosen for his lobby, in a line for each fold and for whoever watches it run. */

import { grouped } from "../../../page/controls/lines.ts";
import { linesOf } from "../../../shared/lines_of.ts";
import { type AfkLobbySelection, boosts, itemsForEach } from "../shared/index.ts";

type Chosen = Readonly<AfkLobbySelection>;

/** As many as one guest gets, and how many of them everyone gets. */
function itemCounts(chosen: Chosen) {
  const guaranteed = linesOf(chosen.guaranteed_codes).length;
  const pool = linesOf(chosen.codes).length;
  return { guaranteed, pool, each: itemsForEach(chosen, guaranteed, pool) };
}

export function lootLine(chosen: Chosen): string {
  const { guaranteed, pool, each } = itemCounts(chosen);
  if (!guaranteed && !pool) return "No items yet";
  const given =
    chosen.loot_mode === "all"
      ? `${grouped(each)} item(s) for everyone`
      : `${grouped(guaranteed)} item(s) for everyone, then a random fill up to ${grouped(chosen.random_count)} from a pool of ${grouped(pool)}`;
  return chosen.loot ? given : `Not sent: ${given}`;
}

export function guestsLine({ auto_accept, auto_kick, kick_delay_minutes: minutes }: Chosen): string {
  const friends = auto_accept
    ? "SHiFT friends are accepted while it runs"
    : "You accept SHiFT friends yourself";
  if (!auto_kick) return `${friends}; nobody is kicked`;
  const when = minutes ? `${minutes} minute(s) after` : "after";
  return `${friends}; guests are kicked ${when} their boosts`;
}

export function hostLine({ god_mode, cleanup_rewards }: Chosen): string {
  const own = god_mode ? "God Mode while AFK" : "No God Mode while AFK";
  const rewards = cleanup_rewards ? "is cleaned up" : "stays in the guest’s backpack";
  return `${own}; reward loot ${rewards}`;
}

interface Gift {
  label: string;
  /** A number, or a word of the page's. */
  amount: string;
}

export function giftsOf(chosen: Chosen): Gift[] {
  return boosts.flatMap((boost): Gift[] => {
    if (!chosen[boost.name]) return [];
    if ("all" in boost) return [{ label: boost.given, amount: boost.all }];
    if ("most" in boost) {
      const amount = chosen[`${boost.name}_amount`];
      return [
        { label: boost.given, amount: amount > 9999 && amount === boost.most ? "max" : grouped(amount) },
      ];
    }
    const { guaranteed, each } = itemCounts(chosen);
    return [
      { label: guaranteed ? `Items, ${grouped(guaranteed)} guaranteed` : boost.given, amount: grouped(each) },
    ];
  });
}
