/** Boosts that take a number with them. */

import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { type ChosenRoute, toGame } from "../../../page/actions/command.ts";
import { stopSwitch } from "../../../page/actions/stop_switch.ts";
import { getValue, takeInt } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { GameParameters } from "../../../shared/bridge.ts";
import { partyState, toBoostScope, toNamedPlayerIfAny } from "../../party/page/index.ts";

const {
  xpTrack,
  xpLevel,
  xpLevelSlider,
  playerLevelCap,
  specLevelCap,
  currencyKind,
  currencyAmount,
  mayhemBoostRank,
  uvhBoostUpToRank,
} = elementGroup({
  xpTrack: "select",
  xpLevel: "input",
  xpLevelSlider: "input",
  playerLevelCap: "b?",
  specLevelCap: "b?",
  currencyKind: "select",
  currencyAmount: "input",
  mayhemBoostRank: "input",
  uvhBoostUpToRank: "input",
});

function levelCap(track: string, caps: GameParameters): number {
  if (track === "specialization") return caps.specialization_level_cap;
  return /^vaultcard_xp_\d+$/.test(track) ? caps.vault_card_level_cap : caps.player_level_cap;
}

const currentCap = () => levelCap(xpTrack.value, bridgeState.gameParameters);

/** The field offers no level that the game would refuse. */
function limitLevel(): void {
  const cap = currentCap();
  for (const field of [xpLevel, xpLevelSlider]) field.max = String(cap);
  if (Number(xpLevel.value) > cap) xpLevel.value = String(cap);
  xpLevelSlider.value = xpLevel.value;
}

function takeLevel(): number {
  const level = takeInt(xpLevel, { min: 1, max: currentCap(), fallback: Math.min(70, currentCap()) });
  xpLevelSlider.value = xpLevel.value;
  return level;
}

export const levelLimits: StatusView = {
  name: "levelLimits",
  part: ({ game_parameters }) => game_parameters,
  show() {
    const { player_level_cap, specialization_level_cap } = bridgeState.gameParameters;
    limitLevel();
    setLine(playerLevelCap, String(player_level_cap));
    setLine(specLevelCap, String(specialization_level_cap));
  },
};

/** The game reaches several players with one command; for one it has to know first who he is. */
const deliverShinies: ChosenRoute = {
  atClick() {
    const { publicBoostScope: scope } = partyState;
    const isMany = scope === "all" || scope === "nonhost";
    return isMany ? (command) => toGame({ ...command, action: `shiny_${scope}` }) : toBoostScope.atClick();
  },
};

export const uvhRun = stopSwitch();

/** The highest rank is in the command's name. */
const runRanks: ChosenRoute = {
  atClick() {
    const rank = takeInt(uvhBoostUpToRank, { min: 1, max: 7, fallback: 7 });
    const begin = uvhRun.toBegin.atClick();
    return (command) => begin({ ...command, action: `uvh_boost_tier_${rank}` });
  },
};

const buttons: readonly ActionButton[] = [
  {
    button: "#setLevelBtn",
    action: "set_level",
    payload: () => ({ xp_track: getValue(xpTrack), level: takeLevel() }),
    route: toBoostScope,
    pin: true,
  },
  {
    button: "#giveCurrencyBtn",
    action: "give_currency",
    payload: () => ({
      currency_kind: getValue(currencyKind),
      amount: takeInt(currencyAmount, { min: 0, max: 2_147_483_647, fallback: 1_000_000 }),
    }),
    route: toBoostScope,
    pin: true,
  },
  {
    button: "#mayhemBoostBtn",
    action: "mayhem_boost",
    payload: () => ({
      mayhem_rank: takeInt(mayhemBoostRank, { min: 1, max: 20, fallback: 20 }),
      ...(partyState.selectedTarget && { target_player: partyState.selectedTarget }),
    }),
    route: toNamedPlayerIfAny,
  },
  { button: "#uvhBoostUpToBtn", action: "uvh_boost_tier_7", route: runRanks },
  { button: "#shinyDeliverBtn", action: "shiny_selected", route: deliverShinies },
];

export function wireBoostFields(): void {
  wireActionButtons(buttons);
  xpTrack.addEventListener("change", limitLevel);
  xpLevel.addEventListener("input", () => {
    xpLevelSlider.value = xpLevel.value;
  });
  xpLevelSlider.addEventListener("input", () => {
    xpLevel.value = xpLevelSlider.value;
  });
  limitLevel();
}
