import { drawToggle } from "../../../page/controls/buttons.ts";
import { elementGroup } from "../../../page/elements.ts";
import { isStatusLate, readStatusAfterLag } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { movementEls, movementScope } from "./movement_values.ts";

const { infiniteJumpToggleBtn } = elementGroup({ infiniteJumpToggleBtn: "button" });

const jumpState = stateSlice({
  /** Who has it, as the last status told; null for a game that never did. */
  infiniteJump: null as Record<string, unknown> | null,
});

/** Older mods say it in words alone. Undefined: the reply does not tell. */
export function infiniteJumpAfter(reply: unknown): boolean | undefined {
  const { ok, enabled, infinite_jump, message } = recordOf(reply);
  if (ok === false) return undefined;
  const told = [enabled, recordOf(infinite_jump).enabled].find((value) => typeof value === "boolean");
  if (typeof told === "boolean") return told;
  const text = textOf(message).toLowerCase();
  if (text.includes("infinite jump off") || text.includes("skipped:")) return false;
  return text.includes("infinite jump on") || undefined;
}

/** When the game last switched it. */
let switchedAt = Number.NEGATIVE_INFINITY;

export function showInfiniteJumpAfter(reply: unknown): void {
  const isOn = infiniteJumpAfter(reply);
  if (isOn === undefined) return;
  switchedAt = performance.now();
  drawToggle(infiniteJumpToggleBtn, isOn);
  // The reply tells nothing of those for whom the player may choose to switch it next.
  readStatusAfterLag();
}

/** The button speaks of the players whom a click would reach. */
function drawForScope(): void {
  if (!jumpState.infiniteJump) return;
  const { enabled_local, count } = jumpState.infiniteJump;
  const isOn = movementScope() === "local" ? enabled_local === true : (numberOf(count) ?? 0) > 0;
  drawToggle(infiniteJumpToggleBtn, isOn);
}

export const infiniteJump: StatusView = {
  name: "infiniteJump",
  show({ infinite_jump }) {
    if (!isRecord(infinite_jump) || isStatusLate(switchedAt)) return;
    jumpState.infiniteJump = infinite_jump;
    drawForScope();
  },
};

export const wireInfiniteJump = (): void =>
  movementEls.movementScope.addEventListener("change", drawForScope);
