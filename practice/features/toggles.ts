import type { Action, Feature } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const FOR_PLAYERS = [
  "infinite_ammo",
  "no_reload",
  "instant_reload",
  "no_recoil",
  "super_accuracy",
  "rapid_fire",
  "critical_hits",
  "god_mode",
  "skill_cooldown",
  "skill_duration",
  "grenade_cooldown",
  "glide_duration",
];
const FOR_THE_LOBBY = ["vendor_refresh", "legendary_roll"];

const start = () => ({
  /** By toggle, the names of the players who have it on. */
  toggles: Object.fromEntries([...FOR_PLAYERS, ...FOR_THE_LOBBY].map((toggle) => [toggle, [] as string[]])),
});

type State = PartyState & ReturnType<typeof start>;

const change: Action<State> = (state, { op, feature, enabled, target_scope, target_player }) => {
  if (op === "off") {
    Object.assign(state, start());
    return { message: "All gameplay toggles are off." };
  }
  const toggle = String(feature);
  const before = state.toggles[toggle];
  if (op !== "set" || !before) throw new Error(`There is no gameplay toggle "${toggle}".`);

  const scope = FOR_THE_LOBBY.includes(toggle) ? "all" : target_scope;
  const names = playersIn(state, scope, target_player).map(({ name }) => name);
  const others = before.filter((name) => !names.includes(name));
  state.toggles[toggle] = enabled ? [...others, ...names] : others;
  const title = `${toggle.charAt(0).toUpperCase()}${toggle.slice(1).replaceAll("_", " ")}`;
  return { message: `${title} is ${enabled ? "on" : "off"} for ${names.join(", ")}.` };
};

/** For keys in the game: they reach everybody, as they can't say whom they mean. */
const switches = Object.fromEntries(
  [...FOR_PLAYERS, ...FOR_THE_LOBBY].flatMap((feature) =>
    [true, false].map((enabled): [string, Action<State>] => [
      `farming_${feature}_${enabled ? "on" : "off"}`,
      (state, _payload, now) => change(state, { op: "set", feature, enabled, target_scope: "all" }, now),
    ]),
  ),
);

export const toggles = {
  start,

  status({ players, toggles }) {
    const features = Object.entries(toggles).map(([toggle, names]) => {
      const targets = players.map(({ index, name }) => ({
        index,
        label: name,
        enabled: names.includes(name),
      }));
      const enabled = targets.some((target) => target.enabled);
      return [toggle, FOR_THE_LOBBY.includes(toggle) ? { enabled } : { enabled, targets }];
    });
    return { farming_lab: { player_targeting: true, features: Object.fromEntries(features) } };
  },

  actions: {
    farming_lab: change,
    farming_all_off: (state, _payload, now) => change(state, { op: "off" }, now),
    ...switches,
  },
} satisfies Feature<State>;
