import { markChosen } from "../../../page/controls/buttons.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { readStoredRecord, store } from "../../../page/kept/page_storage.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { boostScopeOf, partyState, type Scope } from "../../party/page/index.ts";
import { drawLootPicture } from "./loot_picture.ts";

const STORED = "zorv.groundLoot.helpers";

const { lootPicture, lootPullRadius, lootPullRadiusValue, lootPullUnlimited } = elementGroup({
  lootPicture: "div?",
  lootPullRadius: "input",
  lootPullRadiusValue: "output",
  lootPullUnlimited: "input",
});

/** Around whom the loot lies that is meant. */
export const lootState = stateSlice({ lootScope: "local" as Scope });

export const groundLootPayload = (): Payload => ({
  loot_radius_m: lootPullUnlimited.checked ? 0 : lootPullRadius.valueAsNumber,
  loot_unlimited: lootPullUnlimited.checked,
  loot_scope: lootState.lootScope,
  target_player: partyState.selectedTarget,
});

function drawGroundLoot(): void {
  const isUnlimited = lootPullUnlimited.checked;
  lootPullRadius.disabled = isUnlimited;
  setLine(lootPullRadiusValue, isUnlimited ? "All" : `${lootPullRadius.value} m`);
  markChosen("data-loot-scope", lootState.lootScope);
  const names = document.querySelector<HTMLSelectElement>(".loot-around select");
  if (names) names.disabled = lootState.lootScope !== "selected";
  if (lootPicture) drawLootPicture(lootPicture, isUnlimited ? undefined : lootPullRadius.valueAsNumber);
}

function keepSettings(): void {
  drawGroundLoot();
  const settings = {
    radius: lootPullRadius.valueAsNumber,
    unlimited: lootPullUnlimited.checked,
    scope: lootState.lootScope,
  };
  store(STORED, JSON.stringify(settings));
}

export function wireGroundLoot(): void {
  const { radius, unlimited, scope } = readStoredRecord(STORED);
  // The slider itself keeps a number within its range.
  lootPullRadius.valueAsNumber = numberOf(radius) ?? lootPullRadius.valueAsNumber;
  lootPullUnlimited.checked = unlimited === true;
  lootState.lootScope = boostScopeOf(textOf(scope));
  drawGroundLoot();

  for (const control of [lootPullRadius, lootPullUnlimited]) control.addEventListener("input", keepSettings);
  onClick("[data-loot-scope]", ({ dataset }) => {
    lootState.lootScope = boostScopeOf(dataset.lootScope ?? "");
    keepSettings();
  });
}
