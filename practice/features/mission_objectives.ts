import type { Feature } from "../feature.ts";
import {
  acknowledge,
  begin,
  change,
  end,
  type JobState,
  jobActions,
  recoverAction,
  type SteppedJob,
} from "./mission_jobs.ts";
import { chosenMission, complete, type MissionState, missionNamed, playFrom } from "./missions.ts";

const BY_ITSELF_MS = 200;
const STAGES = ["The mission's area is loaded.", "Everybody is in place.", "The objective is set."];

const start = () => ({
  /** What the latest job is about. */
  objective: { mission: "", at: 0, isReplay: false, readyAt: Number.POSITIVE_INFINITY },
});

type State = JobState & MissionState & ReturnType<typeof start>;

/** Main missions are moved on by the page; others need but a moment. */
function work(state: State, name: string, at: number, isReplay: boolean, now: number): SteppedJob {
  const { category, objectives } = missionNamed(name);
  const coordinated = category === "Main mission";
  const job = begin(state, "mission_objective", {
    mission: name,
    coordinated,
    total: STAGES.length,
    unit: "steps",
    message: `"${objectives[at]}" is being prepared.`,
  });
  const readyAt = coordinated ? Number.POSITIVE_INFINITY : now + BY_ITSELF_MS;
  state.objective = { mission: name, at, isReplay, readyAt };
  return job;
}

function finish(state: State): Partial<SteppedJob> {
  const { mission, at, isReplay } = state.objective;
  const { title, objectives } = missionNamed(mission);
  const isLast = at + 1 === objectives.length;
  if (isReplay) playFrom(state, mission, at);
  else if (isLast) complete(state, mission);
  else state.missions.progress.set(mission, at + 1);
  const done = isReplay ? "can be played again" : "is done";
  const message = `"${objectives[at]}" ${done}.${isLast && !isReplay ? ` That completes "${title}".` : ""}`;
  return { ...end(message), index: STAGES.length, replay_supported: true, restart_supported: true };
}

/** It names what was open when the page read it. */
const previewId = ({ missions }: State, mission: string): string =>
  `${mission}:${missions.progress.get(mission)}`;

export const missionObjectives = {
  start,

  catchUp(state, now) {
    const isGoing = state.mission_jobs.mission_objective?.state === "running";
    if (isGoing && state.objective.readyAt <= now) change(state, "mission_objective", finish(state));
  },

  actions: {
    mission_objective_preview(state, payload) {
      const { name, state: told } = chosenMission(state, payload);
      const at = state.missions.progress.get(name) ?? 0;
      const objectives = missionNamed(name)
        .objectives.map((title, step) => ({ token: String(step), title }))
        .slice(at);
      if (told !== "active" || !objectives.length) throw new Error("This mission is not being played.");
      const message = "An objective brings those before it along.";
      return { preview_id: previewId(state, name), objectives, message };
    },

    mission_objective_complete(state, payload, now) {
      acknowledge(payload);
      const [mission = ""] = String(payload.preview_id).split(":");
      if (payload.preview_id !== previewId(state, mission)) {
        throw new Error("The mission has moved on meanwhile. Refresh it.");
      }
      return work(state, mission, Number(payload.objective_token), false, now);
    },

    mission_objective_replay(state, payload, now) {
      acknowledge(payload);
      const { mission, at } = state.objective;
      return work(state, mission, at, true, now);
    },

    mission_objective_recover: recoverAction("mission_objective"),

    ...jobActions<State>("mission_objective", (state, { index }) =>
      index + 1 < STAGES.length ? { index: index + 1, message: STAGES[index] ?? "" } : finish(state),
    ),
  },
} satisfies Feature<State>;
