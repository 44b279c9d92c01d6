/** Where a mission is taken up again when it comes out of a save. */

import type {
  Place,
  ReplaySection,
  ReplaySpec,
} from "../../app/features/mission_replay/shared/replay_spec.ts";
import { mapOf, startingPoints } from "./mission_practice.ts";
import { missionNamed } from "./missions.ts";

/** Where one arrives on every map. */
export const STATION: Place = { x: 120, y: -40, z: 8 };

interface Special {
  section?: Partial<ReplaySection>;
  /** One arrives somewhere else first. */
  arrival?: Place;
  /** The surroundings of the waypoint are never there. */
  isOutOfReach?: boolean;
}

/** Most missions begin at their waypoint without any ado; with these, all other ways can be tried. */
const specials: Readonly<Record<string, Special>> = {
  Mission_Main_PrisonPrologue: { section: { placement: "native" } },
  Mission_Main_Beach: { section: { refresh_after_load: true } },
  Mission_Main_Grasslands1: {
    section: { station_location: STATION },
    arrival: { x: 5200, y: 900, z: -30 },
  },
  Mission_Main_Grasslands2: { section: { native_station_fallback: true }, isOutOfReach: true },
  mission_main_cowbell0: { section: { station_location: STATION, restore_active_objectives: ["Arrive"] } },
};

export const specialOf = (mission: string): Special => specials[mission] ?? {};

export function specOf(name: unknown, checkpoint: unknown): ReplaySpec {
  const mission = missionNamed(name);
  const point = startingPoints(mission).find(({ index }) => index === checkpoint);
  if (!point?.save_backed_supported) throw new Error("No save can bring you to that point.");
  const { section } = specialOf(mission.name);
  return {
    kind: "selection",
    mission: mission.name,
    title: mission.title,
    section: {
      world: mapOf(mission).map ?? "",
      checkpoint: point.index,
      placement: "waypoint",
      location: { x: 800 + 400 * point.index, y: 260, z: 12 },
      initial_objectives: mission.objectives.slice(point.index, point.index + 1),
      ...section,
    },
  };
}
