import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { outcomeWhile, type Route, sentWith, toGame } from "../../../page/actions/command.ts";
import { drawToggle } from "../../../page/controls/buttons.ts";
import { getFloat } from "../../../page/controls/fields.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { Payload } from "../../../page/game/bridge_action.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { drawStatus, type StatusView } from "../../../page/game/status_views.ts";
import { stateSlice } from "../../../page/state.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { showGameNumber, showSentNumber } from "./game_number.ts";

type Told = Record<string, unknown>;

const {
  cxpMultiplier,
  cxpToggleBtn,
  instantDropsToggleBtn,
  instantHoldsToggleBtn,
  thirdPersonToggleBtn,
  liveModsStatus,
} = elementGroup({
  cxpMultiplier: "input",
  cxpToggleBtn: "button",
  instantDropsToggleBtn: "button",
  instantHoldsToggleBtn: "button",
  thirdPersonToggleBtn: "button",
  liveModsStatus: "p",
});

const liveModState = stateSlice({
  /** The game's records of the live mods, as they are shown. */
  liveMods: {} as Record<string, Told>,
  /** What a command has brought about stands in the line until the next status; a refusal stays longer. */
  liveModsBehind: false,
});

const isOn = (mod?: Told): boolean => mod?.enabled === true;
const onOff = (mod: Told): string => (isOn(mod) ? "ON" : "OFF");

/** By the status member that tells of a mod, what the line says of it. */
const descriptions: Record<string, (mod: Told) => string> = {
  cxp: (mod) => `Combat XP ${onOff(mod)} x${mod.multiplier ?? "?"}`,
  instant_drops: (mod) => `Drops ${onOff(mod)}`,
  instant_holds: (mod) => `Holds ${onOff(mod)}`,
  third_person: (mod) => `Third Person ${onOff(mod)}${isOn(mod) && !mod.hooks ? " (Unreal fallback)" : ""}`,
  fog_of_war: (mod) => `Fog ${onOff(mod)} mats=${mod.materials ?? "?"}`,
};

function liveModsOf(told: Told): Record<string, Told> {
  const mods = Object.keys(descriptions).map((name) => [name, told[name]]);
  return Object.fromEntries(mods.filter(([, mod]) => isRecord(mod)));
}

export const describeLiveMods = (told: Told): string =>
  Object.entries(liveModsOf(told))
    .map(([name, mod]) => descriptions[name]?.(mod))
    .join(" | ") || "Combat XP / Instant Drops / Instant Holds / Third Person idle.";

export const liveModViews: readonly StatusView[] = [
  {
    name: "liveMods",
    part: liveModsOf,
    isBehind: () => liveModState.liveModsBehind,
    show(status) {
      const mods = liveModsOf(status);
      Object.assign(liveModState, { liveMods: mods, liveModsBehind: false });
      drawToggle(cxpToggleBtn, isOn(mods.cxp));
      drawToggle(instantDropsToggleBtn, isOn(mods.instant_drops));
      drawToggle(instantHoldsToggleBtn, isOn(mods.instant_holds));
      drawToggle(thirdPersonToggleBtn, isOn(mods.third_person));
      setLine(liveModsStatus, describeLiveMods(mods), "ok");
    },
  },
  {
    name: "cxpMultiplier",
    show({ cxp }) {
      const multiplier = numberOf(recordOf(cxp).multiplier);
      showGameNumber(cxpMultiplier, multiplier && Math.round(multiplier));
    },
  },
];

/** A reply may tell of some mods alone, and a refusal tells of none: the others are as they were. */
const showReply = (reply: unknown): void =>
  drawStatus(liveModViews, { ok: true, ...liveModState.liveMods, ...liveModsOf(recordOf(reply)) });

const toLiveMod: Route = async (command) => {
  const answer = toGame(command);
  showSentNumber(cxpMultiplier, sentWith(command).multiplier, answer);
  const result = await answer;
  liveModState.liveModsBehind = actionSucceeded(result);
  return result;
};

const combatXpPayload = (): Payload => ({
  multiplier: getFloat(cxpMultiplier, { min: 1, max: 1_000_000, fallback: 1000 }),
});

const toggleOf = (mod: string, button: string): ActionButton => ({
  button,
  action: `${mod}_toggle`,
  waitMs: 20_000,
  route: toLiveMod,
  show: showReply,
  outcome(result) {
    const wasOn = isOn(liveModState.liveMods[mod]);
    return outcomeWhile(() => isOn(liveModState.liveMods[mod]) === wasOn, result);
  },
});

const buttons: readonly ActionButton[] = [
  { ...toggleOf("cxp", "#cxpToggleBtn"), payload: combatXpPayload },
  { ...toggleOf("instant_drops", "#instantDropsToggleBtn"), pin: true },
  { ...toggleOf("instant_holds", "#instantHoldsToggleBtn"), pin: true },
  { ...toggleOf("third_person", "#thirdPersonToggleBtn"), pin: true },
];

export const wireLiveMods = (): void => wireActionButtons(buttons);
