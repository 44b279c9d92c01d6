import type { FullProgressPreview, StageResult } from "../../app/features/missions/shared/index.ts";
import type { ActionReply } from "../../app/shared/bridge.ts";
import type { Feature } from "../feature.ts";
import { type CharacterState, maximize } from "./characters.ts";
import { type KnownMission, knownMissions, packs } from "./mission_data.ts";
import {
  acknowledge,
  begin,
  change,
  heldJob,
  isOpen,
  type JobState,
  jobActions,
  type SteppedJob,
  takeUp,
} from "./mission_jobs.ts";
import { complete, isCompleted, type MissionState, playersWithout } from "./missions.ts";

type State = JobState & MissionState & CharacterState;

interface Stage {
  title: string;
  /** The missions that it completes, one with each step. */
  has?: (mission: KnownMission) => boolean;
  /** What it is about: nobody gets it unless all have bought it. */
  pack?: string;
  /** What it does when no mission is left, and says of it. */
  finish: (state: State) => StageResult;
}

const missingMissions = knownMissions
  .filter(({ isMissing }) => isMissing)
  .map(({ title }) => ({ title, reason: "The game does not offer this mission." }));

const stages: readonly Stage[] = [
  ...["", ...packs].map((pack) => ({
    title: pack || "Story",
    pack,
    has: (mission: KnownMission) => mission.category === "Main mission" && mission.pack === pack,
    finish: () => ({ message: "Every mission is completed." }),
  })),
  {
    title: "Side missions",
    has: ({ category, isRepeatable, isMissing }) =>
      category !== "Main mission" && !isRepeatable && !isMissing,
    finish: () => ({ message: "Every mission that the game offers is completed.", skipped: missingMissions }),
  },
  {
    title: "Map and travel",
    finish(state) {
      const found = Object.values(state.missions.chores).flat();
      for (const { name } of found) complete(state, name);
      return { message: `${found.length} locations, stations and gates are open.` };
    },
  },
  {
    title: "Levels and currencies",
    finish(state) {
      for (const player of state.players) maximize(state, player);
      return { message: "Everybody has the most that there is." };
    },
  },
  { title: "SDU points, vault cards and unlocks", finish: () => ({ message: "Everybody has them." }) },
  { title: "Challenges", finish: () => ({ message: "Every challenge is completed." }) },
];

/** What not everybody in the lobby has bought. */
const missingPacks = (state: State) =>
  packs.flatMap((title) => {
    const without = playersWithout(state, title).join(", ");
    return without ? [{ title, reason: `${without} does not have it.` }] : [];
  });

function reportOn(state: State) {
  const skipped = missingPacks(state);
  return {
    players: state.players.map(({ name }) => name),
    available_content: packs.filter((pack) => !skipped.some(({ title }) => title === pack)),
    skipped,
    limits: ["Events of past seasons are left out."],
  };
}

function advance(state: State, { index, results = [] }: SteppedJob): Partial<SteppedJob> {
  const stage = stages[index];
  if (!stage) throw new Error("This run has no further stage.");
  const { title, pack = "", has } = stage;
  const without = playersWithout(state, pack).join(", ");
  const next =
    has && !without && knownMissions.find((known) => has(known) && !isCompleted(state, known.name));
  if (next) {
    complete(state, next.name);
    return { message: `${title}: "${next.title}" is completed.` };
  }
  const result = without
    ? { state: "skipped", message: `${without} does not have it.` }
    : stage.finish(state);
  const all = [...(results as StageResult[]), { stage: title, state: "finished", ...result }];
  const message = `${title}: ${result.message}`;
  if (index + 1 < stages.length) return { index: index + 1, results: all, message };
  const isWhole = all.every(({ state }) => state === "finished");
  return {
    index: stages.length,
    results: all,
    state: isWhole ? "finished" : "partial",
    message: isWhole ? "Everybody has all progress." : "Everybody has all progress that this lobby can have.",
  };
}

const OTHER_JOBS = ["mission", "mission_objective", "mission_practice"] as const;

/** What was left open has to make room for it. */
function giveUpOthers(state: State, mayReplace: boolean) {
  const others = OTHER_JOBS.filter((name) => isOpen(state, name));
  if (others.length && !mayReplace) throw new Error("Another mission run is pending.");
  for (const name of others) change(state, name, { state: "closed", closed: true, completion_context: {} });
  return others.map(() => ({ kind: "mission", message: "What it had done was kept." }));
}

export const fullProgress = {
  actions: {
    full_progress_preview(state): FullProgressPreview & ActionReply {
      const report = reportOn(state);
      if (state.players[0]?.index !== state.host_player_index) {
        return { ...report, allowed: false, reason: "Only the host can change everybody's progress." };
      }
      return { ...report, allowed: true, message: "A run can start in this lobby." };
    },

    full_progress_start(state, payload) {
      acknowledge(payload);
      if (isOpen(state, "full_progress"))
        throw new Error("The last run is still open. Continue or close it.");
      const prior_uvh_cleanup = giveUpOthers(state, payload.replace_other_progress === true);
      const message = "Everybody's progress is being looked at.";
      return begin(state, "full_progress", {
        total: stages.length,
        message,
        prior_uvh_cleanup,
        ...reportOn(state),
      });
    },

    full_progress_resume(state, payload) {
      acknowledge(payload);
      takeUp(state, "full_progress", payload);
      return change(state, "full_progress", reportOn(state));
    },

    full_progress_close(state, payload) {
      acknowledge(payload);
      const { id, state: told } = heldJob(state, "full_progress", payload);
      if (told === "running") throw new Error("The run is still going. Stop it first.");
      delete state.mission_jobs.full_progress;
      return { id, state: "cancelled", message: "The run is closed. What it has done stays." };
    },

    ...jobActions<State>("full_progress", advance),
  },
} satisfies Feature<State>;
