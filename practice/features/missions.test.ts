/*
 * Plays missions through perform, as a player's commands would, on a fresh game state per test.
 * The helper keeps that state and a clock of its own; advance repeats the step action of a job
 * until it no longer runs. The tests go through whole runs, stopping and resuming, single
 * objectives, replays and the full run, and compare what the job tells with what the previews then
 * show.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type {
  FullProgressRun,
  MissionJob,
  MissionPreview,
} from "../../app/features/missions/shared/index.ts";
import type { Payload } from "../feature.ts";
import { perform, startGameState } from "../state.ts";

/**
 * Without these fields a start is answered with a message that it is not allowed, as the first
 * test checks.
 */
const agreed = { acknowledge_shared_progress: true, target_scope: "local" };

/**
 * Bob comes last in the party, which makes him the one who lacks the last pack.
 */
function play(party = ["Alice", "Bob"]) {
  const state = startGameState(party);
  const game = {
    state,
    now: 1_000_000,
    // Refusals come back as a message in the reply, so the tests match text instead of catching
    // errors. The clock is read at the call, which lets a test move it between two actions.
    do: <Reply = MissionJob>(action: string, payload: Payload = {}) =>
      perform(state, action, payload, game.now) as Reply,
    preview: (payload: Payload) => game.do<MissionPreview>("mission_preview", payload).missions ?? [],
    /** Until it ends, or so many steps. */
    advance(name: string, { id, ...job }: MissionJob, most = Number.POSITIVE_INFINITY): MissionJob {
      let told: MissionJob = { id: id ?? "", ...job };
      // A job that is not running comes back as it was given, without a step.
      for (let steps = 0; told.state === "running" && steps < most; steps++) {
        told = game.do(`${name}_step`, { job_id: id });
      }
      return told;
    },
  };
  return game;
}

test("all missions are completed, but for what nobody can reach", () => {
  const game = play();
  const missions = game.preview({ scope: "all" });
  const names = missions.filter(({ excluded }) => !excluded).map(({ name }) => name);
  assert.ok(names.length > 40);
  assert.match(game.do("mission_start", { missions: names }).message ?? "", /not allowed/);
  const job = game.advance("mission", game.do("mission_start", { ...agreed, missions: names }));
  // Three are missing from the total: two that are unavailable stay pending, and one is put off
  // because Bob lacks its pack.
  assert.deepEqual([job.state, job.index, job.total], ["stopped", names.length - 3, names.length]);
  assert.deepEqual(
    job.pending?.map(({ state }) => state),
    ["unavailable", "unavailable"],
  );
  assert.deepEqual(
    job.deferred?.map(({ blocking_players: players }) => players),
    [["Bob"]],
  );
  const left = game.preview({ scope: "story" }).filter(({ state }) => state !== "completed");
  assert.deepEqual(left, []);
});

test("a run that was stopped gives the players back their movement, and can go on", () => {
  const game = play();
  const names = game.preview({ scope: "sides" }).map(({ name }) => name);
  const started = game.do("mission_start", { ...agreed, missions: names.slice(0, 5) });
  const payload = { ...agreed, job_id: started.id };
  game.advance("mission", started, 2);
  const cleaning = game.do("mission_cancel", payload);
  // Cancelling does not stop the job at once: it runs on to clean up, and further steps bring it
  // to stopped with the index still at 2.
  assert.deepEqual([cleaning.ok, cleaning.state], [false, "running"]);
  assert.deepEqual(
    [game.advance("mission", cleaning).state, game.do("mission_status").index],
    ["stopped", 2],
  );
  const resumed = game.advance("mission", game.do("mission_resume", payload), 1);
  assert.deepEqual([resumed.state, resumed.index], ["running", 3]);

  // With Bob gone, the next steps end as uncertain at index 3; recovering with "continue" then
  // goes on to all 5.
  game.state.players.pop();
  const lost = game.advance("mission", resumed);
  assert.deepEqual([lost.ok, lost.state, lost.index], [false, "uncertain", 3]);
  const repaired = game.do("mission_recover", { ...payload, mode: "continue" });
  assert.deepEqual(
    [game.advance("mission", repaired).state, game.do("mission_status").index],
    ["completed", 5],
  );
});

test("objective by objective a mission gets done, and one of them, or all, can be played again", () => {
  const game = play();
  const current = { scope: "current" };
  const [before] = game.preview(current);
  const completeNext = () => {
    const { preview_id, objectives = [] } = game.do<{ preview_id: string; objectives: { token: string }[] }>(
      "mission_objective_preview",
      current,
    );
    const payload = { ...agreed, preview_id, objective_token: objectives[0]?.token };
    const job = game.advance("mission_objective", game.do("mission_objective_complete", payload));
    // Sent a second time, the same payload is refused, since the objective it names is already
    // done.
    assert.match(game.do("mission_objective_complete", payload).message ?? "", /moved on/);
    return job;
  };
  assert.equal(completeNext().state, "completed");
  assert.match(completeNext().message ?? "", /That completes/);
  assert.notEqual(game.preview(current)[0]?.name, before?.name);

  game.advance("mission_objective", game.do("mission_objective_replay", agreed));
  // The replay brings back the first mission as the current one, in the same state as before the
  // two calls.
  assert.deepEqual(game.preview(current), [before]);
  const [played = { name: "" }] = game.preview({ scope: "story" });
  const start = { ...agreed, preview_id: played.name, checkpoint: 0 };
  assert.equal(game.advance("mission_practice", game.do("mission_practice_start", start)).state, "completed");
  assert.equal(game.preview(current)[0]?.name, played.name);
});

test("what is no main mission takes a moment, without any steps", () => {
  const game = play();
  const { preview_id } = game.do<{ preview_id: string }>("mission_objective_preview", { scope: "bounty" });
  const job = game.do("mission_objective_complete", { ...agreed, preview_id, objective_token: "0" });
  assert.deepEqual([job.coordinated, game.do("mission_objective_status").state], [false, "running"]);
  // No step is sent here; the later time alone lets the status report the end.
  game.now += 600;
  assert.equal(game.do("mission_objective_status").state, "completed");
});

test("a full run completes what everybody has bought, and gives up other runs only when it may", () => {
  const game = play();
  const [name] = game.preview({ scope: "sides" }).map(({ name }) => name);
  const other = game.do("mission_start", { ...agreed, missions: [name] });
  assert.match(game.do("full_progress_start", agreed).message ?? "", /pending/);
  const run = game.do("full_progress_start", { ...agreed, replace_other_progress: true });
  // The replaced run is told that it is closed when its next step is asked for.
  assert.equal(game.advance("mission", other).closed, true);

  const halted = game.do("full_progress_cancel", { job_id: game.advance("full_progress", run, 5).id });
  assert.equal(halted.state, "stopped");
  assert.match(game.do("full_progress_start", agreed).message ?? "", /still open/);
  const resumed = game.do("full_progress_resume", { ...agreed, job_id: run.id });
  const told = game.advance("full_progress", resumed) as FullProgressRun;
  assert.deepEqual([told.state, told.index], ["partial", told.total]);
  const partial = told.results?.filter(({ state }) => state !== "finished").map(({ stage }) => stage);
  assert.deepEqual(partial, ["A Zane To Kill For"]);
  const left = game.preview({ scope: "all" }).filter(({ excluded }) => !excluded);
  // As in the first test: two unavailable missions and the one that Bob's missing pack holds back.
  assert.equal(left.length, 3);

  assert.equal(game.do("full_progress_close", { ...agreed, job_id: run.id }).ok, true);
  assert.equal(game.do("full_progress_status").state, "idle");
});
