/** Which missions the list shows, and in which order. */

import { type MissionEntry, playthroughOf } from "../shared/index.ts";
import { stateLabel } from "./mission_words.ts";

interface CatalogFilters {
  search: string;
  /** "all", or one of the campaigns. */
  campaign: string;
  type: string;
  status: string;
  sort: string;
}

type State = MissionEntry["state"];

const isNotBegun = (state: State): boolean => state === null || state === "None";
const KNOWN: readonly State[] = ["active", "accepted", "available", "locked", "completed", "failed"];

const statusGroups: Readonly<Record<string, (state: State) => boolean>> = {
  all: () => true,
  progress: (state) => state === "active" || state === "accepted",
  not_started: (state) => state === "available" || state === "locked" || isNotBegun(state),
  unavailable: (state) => !KNOWN.includes(state) && !isNotBegun(state),
};

export const titleOf = ({ title, name }: MissionEntry): string => title || name;

const rankOf = ({ name }: MissionEntry): number => playthroughOf(name)?.rank ?? Number.POSITIVE_INFINITY;

export function listMissions(
  missions: readonly MissionEntry[],
  { search, campaign, type, status, sort }: CatalogFilters,
  language?: string,
): MissionEntry[] {
  const words = search.trim().toLowerCase();
  const isInGroup = statusGroups[status] ?? ((state: State) => state === status);
  const { compare } = new Intl.Collator(language);
  const keys: Readonly<Record<string, (mission: MissionEntry) => string>> = {
    status: ({ state }) => stateLabel(state),
    type: ({ category }) => category ?? "",
  };
  const keyOf = keys[sort] ?? (() => "");
  return missions
    .filter(
      (mission) =>
        titleOf(mission).toLowerCase().includes(words) &&
        (campaign === "all" || playthroughOf(mission.name)?.campaign === campaign) &&
        (type === "all" || mission.category === type) &&
        isInGroup(mission.state),
    )
    .sort((a, b) => {
      const [first, second] = sort === "playthrough" ? [rankOf(a), rankOf(b)] : [0, 0];
      if (first !== second) return first < second ? -1 : 1;
      return compare(keyOf(a), keyOf(b)) || compare(titleOf(a), titleOf(b));
    });
}

export const categoriesOf = (missions: readonly MissionEntry[]): string[] =>
  [...new Set(missions.map(({ category = "" }) => category))].filter(Boolean).sort();
