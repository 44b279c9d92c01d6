/*
 * Offers the places from which a mission can be replayed, and carries out such a replay as a job
 * in steps. The preview and the start both build their list with startingPoints, so a checkpoint
 * is a position in that list. The choice waits in state.replay until the last step hands it to
 * playFrom.
 */
import type { PracticeChoice } from "../../app/features/missions/shared/index.ts";
import type { TravelMap } from "../../app/features/travel/shared/places.ts";
import type { Feature } from "../feature.ts";
import type { KnownMission } from "./mission_data.ts";
import { acknowledge, begin, change, end, heldJob, type JobState, jobActions } from "./mission_jobs.ts";
import { chosenMission, type MissionState, missionNamed, playFrom } from "./missions.ts";
import { knownMaps } from "./shipped_data.ts";

const STAGES = ["The mission is reset.", "The lobby travels together.", "Everybody is in place."];

const start = () => ({
  /** What is being prepared. */
  replay: { mission: "", from: 0 },
});

type State = JobState & MissionState & ReturnType<typeof start>;

/**
 * The length of the name picks the map, so a mission keeps the same one as long as the list does:
 * 12 letters and 5 maps give index 2. Without maps the index is NaN, and an empty map comes back.
 */
export function mapOf({ name }: KnownMission): TravelMap {
  const maps = knownMaps();
  return maps[name.length % maps.length] ?? {};
}

/** The beginning, and where an objective ends. Of the last one, nobody knows where one can stand. */
export function startingPoints(mission: KnownMission): PracticeChoice[] {
  const { objectives } = mission;
  const map = mapOf(mission).display_name ?? "";
  return objectives.map((title, index) => {
    if (index === 0) return { index, title: "Beginning", beginning: true, save_backed_supported: true };
    const objective = (objectives[index - 1] ?? "").replaceAll(" ", "_").toLowerCase();
    // Of three objectives, index 1 can be chosen and index 2 is blocked; a mission with just one
    // still has its beginning.
    const isLast = index === objectives.length - 1;
    return {
      index,
      title,
      anchor: { map, objective },
      ...(isLast ? { blocked_reason: "No place to stand is known there." } : { save_backed_supported: true }),
    };
  });
}

export const missionPractice = {
  start,

  actions: {
    mission_practice_preview(state, payload) {
      const { name } = chosenMission(state, payload);
      return { preview_id: name, mission: name, choices: startingPoints(missionNamed(name)) };
    },

    mission_practice_start(state, payload) {
      acknowledge(payload);
      const mission = missionNamed(payload.preview_id);
      const point = startingPoints(mission)[Number(payload.checkpoint)];
      if (!point || point.blocked_reason) throw new Error("Nobody can start there.");
      const message = `"${mission.title}" is being prepared.`;
      const job = begin(state, "mission_practice", { total: STAGES.length, unit: "steps", message });
      state.replay = { mission: mission.name, from: point.index };
      return job;
    },

    ...jobActions<State>("mission_practice", (state, { index }) => {
      // With a total of 3, a job at index 0 or 1 moves on by one; at index 2 the replay takes
      // effect.
      if (index + 1 < STAGES.length) return { index: index + 1, message: STAGES[index] ?? "" };
      const { mission, from } = state.replay;
      playFrom(state, mission, from);
      return { ...end(`"${missionNamed(mission).title}" can be played.`), index: STAGES.length };
    }),

    /** What was prepared is given up: the next replay begins anew. */
    mission_practice_cancel(state, payload) {
      const job = heldJob(state, "mission_practice", payload);
      if (job.state !== "running") return job;
      // Progress is first touched by the last step, so a running job leaves nothing to undo.
      return change(state, "mission_practice", { state: "cancelled", message: "The replay was stopped." });
    },
  },
} satisfies Feature<State>;
