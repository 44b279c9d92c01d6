/** What the sliders are for: the game's drop weights, sent there and shown as the game changes them. */

import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { type ChosenRoute, toGame } from "../../../page/actions/command.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { stableFingerprint } from "../../../page/game/poll_coordinator.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { bridgeStatus, isStatusLate } from "../../../page/game/status.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { DEFAULT_RARITY_PRESET, RARITY_KEYS, type RarityPreset } from "../shared/rarity_settings.ts";
import {
  areSlidersChosen,
  currentRarityPreset,
  holdsSlider,
  rarityWeightsToPercentPreset,
  setRarityPreset,
  sliderState,
  slidersDifferFrom,
  watchSliders,
} from "./sliders.ts";

export const { rarityStatus } = elementGroup({ rarityStatus: "p" });

/** As at first: once the game has taken weights, nobody is still to click for those of a loaded preset. */
const HOW_IT_WORKS =
  "Adjust weights, then Apply. Saved presets only change the visible sliders until you apply them.";

/** The sliders may show something else than the game has. */
let isBehind = false;

/** What the game last took from here, and when. */
let taken: { weights: RarityPreset; at: number } | undefined;

/** Whoever has moved a slider since then keeps it where it is. */
const isToWait = (): boolean =>
  taken !== undefined && (isStatusLate(taken.at) || slidersDifferFrom(taken.weights));

/** How many commands are under way: they have set the sliders themselves, and have the line. */
let sending = 0;

export const dropWeights: StatusView = {
  name: "dropWeights",
  part: ({ rarity_weights, rarity_revision }) => [rarity_weights, rarity_revision],
  isBehind: () => isBehind && !isToWait(),
  show({ rarity_weights }) {
    const weights = rarityWeightsToPercentPreset(rarity_weights);
    if (Object.keys(weights).length === 0) return;
    if (sliderState.raritySlidersSaved) {
      // These are the weights that the game came with. From now on it is the later word.
      sliderState.raritySlidersSaved = false;
      return;
    }
    // That the game now has what it took from here is no news for whoever has moved a slider since.
    const isNews = stableFingerprint(weights) !== stableFingerprint(taken?.weights);
    taken = undefined;
    isBehind = isNews && (holdsSlider() || sending > 0);
    if (!isNews || isBehind || !slidersDifferFrom(weights)) return;
    setRarityPreset(weights);
    setLine(rarityStatus, "Synced from in-game Quick Menu / bridge.", "ok");
  },
};

const only = (chosen: keyof RarityPreset): RarityPreset => ({
  common: 0,
  uncommon: 0,
  rare: 0,
  epic: 0,
  legendary: 0,
  pearlescent: 0,
  [chosen]: 100,
});

/** Commands that set all weights; the sliders move at once. */
const presets: Readonly<Record<string, RarityPreset>> = {
  rarity_reset: DEFAULT_RARITY_PRESET,
  rarity_only_legendary: only("legendary"),
  rarity_only_pearlescent: only("pearlescent"),
};

const toWeights: ChosenRoute = {
  atClick() {
    const chosen = currentRarityPreset();
    const areMoved = watchSliders();
    return async (command) => {
      const [before, wereChosen] = [currentRarityPreset(), areSlidersChosen()];
      const preset = presets[command.action];
      const wanted = preset ?? chosen;
      // While the game was silent, the player may have moved them on.
      if (!areMoved()) setRarityPreset(wanted, wereChosen || preset !== undefined);
      sliderState.raritySlidersSaved = false;
      sending++;
      const result = await toGame(command).finally(() => sending--);
      // The game may have made something else of the command, or nothing.
      if (actionSucceeded(result)) {
        isBehind = true;
        taken = { weights: wanted, at: performance.now() };
        if (originalText(rarityStatus).includes("Drops stay unchanged")) setLine(rarityStatus, HOW_IT_WORKS);
      }
      // Unless the player has moved them meanwhile, or a second click has.
      else if (preset && !slidersDifferFrom(preset)) setRarityPreset(before, wereChosen);
      await bridgeStatus({ quiet: true });
      return result;
    };
  },
};

function rarityPayload(): Payload {
  const preset = currentRarityPreset();
  return Object.fromEntries(RARITY_KEYS.map((rarity) => [`rarity_${rarity}_percent`, preset[rarity]]));
}

const weightsButton = (action: string): ActionButton => ({
  button: `[data-rarity-action="${action}"]`,
  action,
  route: toWeights,
  pin: true,
});

const buttons: readonly ActionButton[] = [
  { ...weightsButton("rarity_apply"), payload: rarityPayload },
  ...Object.keys(presets).map(weightsButton),
];

export const wireDropWeights = (): void => wireActionButtons(buttons);
