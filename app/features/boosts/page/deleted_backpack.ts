import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { numberOf, recordOf, recordsOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { playerValue, spokenLabel } from "../../party/page/index.ts";

const MOST_NAMES = 4;

const { deletedBackpackStatus } = elementGroup({ deletedBackpackStatus: "p" });

/** What the game can give back of the backpacks that it emptied; empty for nothing. */
export function describeDeletedBackpack(memory: unknown): string {
  const { player_count, item_count, players } = recordOf(memory);
  const listed = recordsOf(players);
  const count = numberOf(player_count) || listed.length;
  if (!count) return "";
  const names = listed
    .slice(0, MOST_NAMES)
    .map((player) => `${spokenLabel(playerValue(player))} (${numberOf(player.count) ?? 0})`);
  const told = names.length ? ` — ${names.join(", ")}` : "";
  return `Deleted backpack memory: ${numberOf(item_count) ?? 0} item(s) from ${count} player(s)${told}.`;
}

/** Takes a status or a command's reply: both may tell of the memory. */
export function applyDeletedBackpackFromStatus(told: unknown): void {
  const { deleted_backpack } = recordOf(told);
  if (!isRecord(deleted_backpack)) return;
  const text = describeDeletedBackpack(deleted_backpack);
  setLine(deletedBackpackStatus, text || "Deleted backpack memory empty.", text ? "warning" : "");
}

export const deletedBackpack: StatusView = { name: "deletedBackpack", show: applyDeletedBackpackFromStatus };
