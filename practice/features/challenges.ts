/*
 * Runs a pretend completion of challenges in which only a count and a starting time are stored.
 * `complete` begins a run, and `progress` works out from the current time how far it has come, so
 * nothing has to tick in between. The catalog serves for searching and for counting the steps.
 */
import type { Feature } from "../feature.ts";
import { type Job, progressOf } from "./job.ts";
import type { PartyState } from "./party.ts";

const start = () => ({
  /** A step completes one challenge. */
  challenge_run: null as Job | null,
});

type State = PartyState & ReturnType<typeof start>;

const CATEGORIES = [
  "Story challenge flags",
  "Activities",
  "Collectibles",
  "Loot",
  "Combat",
  "Enemies",
  "Elemental",
  "Economy",
  "Character",
];
const IN_EACH = 10;

export const challengeCatalog = CATEGORIES.flatMap((category) =>
  Array.from({ length: IN_EACH }, (_, at) => ({
    category,
    id: `challenge_${category.toLowerCase().replaceAll(" ", "_")}_${at + 1}`,
    amount: at % 3 ? 1 : 25,
  })),
);

/**
 * An unknown category gives an empty list, which `complete` then refuses.
 */
const within = (category: unknown) =>
  challengeCatalog.filter((challenge) => category === "All non-UVHM" || category === challenge.category);

function progress({ challenge_run: run, players }: State, now: number) {
  if (!run) return { active: false, message: "No challenge run is going." };
  const { done, percent, active } = progressOf(run, now);
  return {
    active,
    message: `${done} of ${run.steps} challenges completed.`,
    steps_total: run.steps,
    steps_done: done,
    percent,
    ok_count: done,
    failed_count: 0,
    players: players.length,
  };
}

function complete(state: State, steps: number, now: number) {
  // A run that has ended still lies in the state, so it is the activity that counts here, and a
  // finished run is replaced.
  if (progress(state, now).active) throw new Error("A challenge run is still going.");
  if (!steps) throw new Error("No challenge is meant.");
  state.challenge_run = { steps, startsAt: now };
  return progress(state, now);
}

export const challenges = {
  start,

  status: (state, now) => ({ challenge_bulk: progress(state, now) }),

  actions: {
    challenge_catalog_list(_state, { category, search }) {
      // Ids are lower case throughout, so lowering the search makes capitals irrelevant.
      const entries = within(category).filter(({ id }) => id.includes(String(search ?? "").toLowerCase()));
      return { message: `${entries.length} challenge(s) found.`, count: entries.length, entries };
    },
    // A list of ids wins over the category even when it is empty: that makes 0 steps and an error,
    // not a run of the category.
    complete_challenges: (state, { challenge_ids, category }, now) =>
      complete(state, Array.isArray(challenge_ids) ? challenge_ids.length : within(category).length, now),
    complete_challenges_all: (state, _payload, now) => complete(state, challengeCatalog.length, now),
    complete_challenges_status: (state, _payload, now) => progress(state, now),
    complete_challenges_cancel(state, _payload, now) {
      state.challenge_run = null;
      return progress(state, now);
    },
  },
} satisfies Feature<State>;
