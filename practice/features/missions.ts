/*
 * Holds how far the missions have got and derives from it what can be done with them. The progress
 * map counts finished objectives by mission name; stateOf turns that count into a state, and
 * entryOf wraps it for the previews and the runs. Chores on the map are listed beside the
 * missions, but those done are kept as a set of names. Progress changes through complete, playFrom
 * and playAllAgain, which also see to which mission is tracked as current.
 */
import type { MissionEntry } from "../../app/features/missions/shared/index.ts";
import type { Feature, Payload, Setup } from "../feature.ts";
import { type KnownMission, knownMissions, listChores, packs } from "./mission_data.ts";
import type { PartyState } from "./party.ts";

const MOST_IN_ONE_RUN = 200;

/** In the middle of the story. The last player has not bought everything that the others have. */
function start({ party }: Setup) {
  // The first six missions count as done; the seventh is current with one objective behind it, and
  // the first repeatable one is the bounty with none.
  const played = knownMissions.slice(0, 6);
  const current = knownMissions[6]?.name ?? "";
  const bounty = knownMissions.find(({ isRepeatable }) => isRepeatable)?.name ?? "";
  return {
    missions: {
      /** By mission, how many of its objectives are done. Nobody has accepted one that is missing. */
      progress: new Map([
        ...played.map(({ name, objectives }): [string, number] => [name, objectives.length]),
        [current, 1],
        [bounty, 0],
      ]),
      tracked: { current, bounty },
      /** What can be put right on the map and in the records, by what the player works on. */
      chores: listChores(),
      /** Those that are done, by name. */
      settled: new Set<string>(),
      /** By content, who has not bought it. */
      without: { [packs.at(-1) ?? ""]: party.slice(1).slice(-1) } as Record<string, string[]>,
    },
  };
}

export type MissionState = ReturnType<typeof start>;

export function missionNamed(name: unknown): KnownMission {
  const mission = knownMissions.find((mission) => mission.name === name);
  if (!mission) throw new Error(`There is no mission "${name}".`);
  return mission;
}

export const isCompleted = ({ missions }: MissionState, name: string): boolean =>
  missions.progress.get(name) === missionNamed(name).objectives.length;

/** The one that has to be completed first. */
const obstacleTo = (state: MissionState, { after }: KnownMission): string | undefined =>
  after.findLast((name) => !isCompleted(state, name));

/**
 * The order of the tests matters, and no count differs from a count of 0. A mission with 3
 * objectives is locked or available without a count, accepted at 0 (active if tracked), active at
 * 1 or 2 and completed at 3. One that is missing is unavailable, whatever its count.
 */
function stateOf(state: MissionState, mission: KnownMission): string {
  const { progress, tracked } = state.missions;
  const done = progress.get(mission.name);
  if (mission.isMissing) return "unavailable";
  if (done === undefined) return obstacleTo(state, mission) ? "locked" : "available";
  if (done === mission.objectives.length) return "completed";
  return done || Object.values(tracked).includes(mission.name) ? "active" : "accepted";
}

function entryOf(state: MissionState, mission: KnownMission): MissionEntry {
  const { name, title, category, isRepeatable = false } = mission;
  const told = stateOf(state, mission);
  // Stays false unless the mission is locked, and spreading false below adds no reason.
  const obstacle = told === "locked" && obstacleTo(state, mission);
  return {
    name,
    title,
    category,
    state: told,
    excluded: isRepeatable || told === "completed",
    resets_host_completion: told === "completed",
    ...(obstacle && { blocked_reason: `Comes after "${missionNamed(obstacle).title}".` }),
    ...(mission.isMissing && { blocked_reason: "The game does not offer this mission." }),
  };
}

function choreEntries({ missions }: MissionState, scope: string): MissionEntry[] {
  return (missions.chores[scope] ?? []).map(({ name, title }) =>
    missions.settled.has(name)
      ? { name, title, state: "completed", blocked_reason: "Nothing is left to do." }
      : { name, title, state: "available" },
  );
}

/** Both missions and what is put right on the map. */
export function entriesNamed(state: MissionState, names: unknown): MissionEntry[] {
  const wanted: readonly unknown[] = Array.isArray(names) ? names : [];
  const all = [
    ...knownMissions.map((mission) => entryOf(state, mission)),
    ...Object.keys(state.missions.chores).flatMap((scope) => choreEntries(state, scope)),
  ];
  // Goes through the known entries rather than the names: unknown names vanish, repeated ones give
  // one entry, and the order is that of the lists.
  return all.filter(({ name }) => wanted.includes(name));
}

/**
 * The groups overlap: a side mission from a pack is in both sides and dlc, while a main mission
 * from a pack is in dlc but not in story.
 */
const categories: Readonly<Record<string, (mission: KnownMission) => boolean>> = {
  story: ({ category, pack }) => category === "Main mission" && !pack,
  sides: ({ category }) => category !== "Main mission",
  dlc: ({ pack }) => pack !== "",
  all: () => true,
};

function entriesIn(state: MissionState, scope: string, names: unknown): MissionEntry[] {
  const { tracked, chores } = state.missions;
  // Categories come before chores, so a chore scope of the same name would not be reached.
  const category = categories[scope];
  if (category) return knownMissions.filter(category).map((mission) => entryOf(state, mission));
  if (chores[scope]) return choreEntries(state, scope);
  if (scope === "named") return entriesNamed(state, names);
  if (scope === "current" || scope === "bounty") return entriesNamed(state, [tracked[scope]]);
  throw new Error(`There are no missions "${scope}".`);
}

/** What is said of one mission alone. */
export function chosenMission(state: MissionState, { scope, missions }: Payload): MissionEntry {
  const [mission, ...others] = entriesIn(state, String(scope), missions);
  if (!mission || others.length) throw new Error("Choose one mission.");
  return mission;
}

/** The party goes on with the next one of the story that is open. */
function trackNext(state: MissionState): void {
  const { missions } = state;
  // The first in list order that is not completed, so an earlier mission reopened by playFrom is
  // found again before later ones.
  const next = knownMissions.find(
    (mission) => categories.story?.(mission) && stateOf(state, mission) !== "completed",
  );
  missions.tracked.current = next?.name ?? "";
  // A count that is already there stays, so a mission half done is taken up where it was.
  if (next && !missions.progress.has(next.name)) missions.progress.set(next.name, 0);
}

/** `name` is that of a mission, or of what is put right. */
export function complete(state: MissionState, name: string): void {
  const { progress, settled, tracked } = state.missions;
  const mission = knownMissions.find((mission) => mission.name === name);
  if (!mission) settled.add(name);
  else progress.set(name, mission.objectives.length);
  // Must follow the line that sets the count: trackNext looks for the first story mission not
  // completed and could otherwise find this one again.
  if (tracked.current === name) trackNext(state);
}

/** The mission can be played from there. */
export function playFrom({ missions }: MissionState, name: string, objective: number): void {
  // The index of an objective equals the number done before it: starting at index 2 leaves 2 done,
  // even where the mission was completed.
  missions.progress.set(name, objective);
  missions.tracked.current = name;
}

export function playAllAgain(state: MissionState): void {
  // The bounty and accepted missions lose their counts too; settled chores stay settled.
  state.missions.progress.clear();
  trackNext(state);
}

/** Who of the party has not bought it. */
export const playersWithout = ({ missions, players }: MissionState & PartyState, pack: string): string[] =>
  (missions.without[pack] ?? []).filter((guest) => players.some(({ name }) => name === guest));

export const missions = {
  start,

  actions: {
    mission_preview(state, { scope, missions: names }) {
      const selection = String(scope);
      const missions = entriesIn(state, selection, names);
      return {
        message: missions.length ? "" : "No such mission is being played.",
        missions,
        selection_scope: selection,
        scope: state.missions.chores[selection] ? selection : "named",
        max_batch: MOST_IN_ONE_RUN,
        excluded_total: categories[selection]
          ? knownMissions.filter(({ isRepeatable }) => isRepeatable).length
          : 0,
      };
    },

    mission_dlc_status(state) {
      const rows = packs.map((title) => {
        const without = playersWithout(state, title).join(", ");
        // When nobody lacks the pack, the joined text is falsy, so allowed is true and no reason
        // is given.
        return { title, allowed: !without, reason: without && `Not on the account of ${without}.` };
      });
      return { message: `${rows.length} packs were checked.`, packs: rows };
    },
  },
} satisfies Feature<MissionState & PartyState>;
