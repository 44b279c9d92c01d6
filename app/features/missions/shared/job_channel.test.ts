import assert from "node:assert/strict";
import { test } from "node:test";
import { createJobChannel } from "./job_channel.ts";
import { jobKinds } from "./job_kinds.ts";
import type { MissionJob } from "./mission_job.ts";

const LOST =
  "Bridge status could not be recovered. This run is retained; use Continue run when the bridge is available.";
const WAITING = "Waiting for the game bridge; keeping this run's progress.";

const running = (index: number): MissionJob => ({ ok: true, id: "a", state: "running", index });
const done: MissionJob = { ok: true, id: "a", state: "completed", index: 3 };
const unreachable: MissionJob = { ok: false, message: "Game bridge unavailable: it is gone." };

/** Answers each command with the next reply of its list, and its last one from then on. */
function start(
  replies: Record<string, (MissionJob | Error | (() => MissionJob | Promise<MissionJob>))[]>,
  kind = jobKinds.mission,
) {
  const sent: string[] = [];
  const shown: unknown[] = [];
  const waits: number[] = [];
  const channel = createJobChannel(kind, {
    async send(action, payload) {
      sent.push(payload ? `${action} ${payload.job_id}` : action);
      const list = replies[action] ?? [];
      const reply = list.length > 1 ? list.shift() : list[0];
      if (reply instanceof Error) throw reply;
      return typeof reply === "function" ? reply() : (reply ?? {});
    },
    show: ({ index, message }) => shown.push(message ?? index),
    wait: async (milliseconds) => waits.push(milliseconds),
  });
  return { channel, sent, shown, waits };
}

test("a job moves step by step to its end, whoever asks for it", async () => {
  const { channel, sent, shown, waits } = start({ mission_step: [running(1), running(2), done] });
  assert.ok(channel.adopt(running(0)));
  await Promise.all([channel.advance(), channel.advance()]);
  assert.deepEqual(sent, ["mission_step a", "mission_step a", "mission_step a"]);
  assert.deepEqual(
    [shown, waits],
    [
      [1, 2, 3],
      [50, 50, 50],
    ],
  );
  assert.equal(channel.job, done);
});

test("what a lost step has done is read, and only then comes the next one", async () => {
  const { channel, sent, shown, waits } = start({
    mission_step: [unreachable, done],
    mission_status: [new Error("gone"), unreachable, running(1)],
  });
  channel.adopt(running(0));
  await channel.advance();
  const reads = ["mission_status", "mission_status", "mission_status"];
  assert.deepEqual(sent, ["mission_step a", ...reads, "mission_step a"]);
  assert.deepEqual(shown, [WAITING, WAITING, WAITING, 1, 3]);
  assert.deepEqual(waits, [50, 1000, 1000, 1000, 50]);
});

test("a job that can't be reached is kept, and goes on when it is asked to", async () => {
  const { channel, sent, shown } = start({
    mission_step: [unreachable, done],
    mission_status: [unreachable],
  });
  channel.adopt(running(7));
  await channel.advance();
  assert.equal(sent.length, 16);
  assert.equal(shown.at(-1), LOST);
  assert.deepEqual(channel.job, running(7));
  await channel.advance();
  assert.equal(channel.job, done);
});

test("another job in its place ends it after one look", async () => {
  const other = { ...running(0), id: "b" };
  const { channel, sent, shown } = start({ mission_step: [other], mission_status: [other] });
  channel.adopt(running(4));
  await channel.advance();
  assert.deepEqual([sent.length, shown, channel.job], [2, [WAITING, LOST], running(4)]);
});

test("the answer to a step does not revive a job whose stop was answered meanwhile", async () => {
  const stopped = { ...running(1), ok: false, state: "stopped" };
  const { channel, sent } = start({
    mission_step: [
      () => {
        channel.adopt(stopped);
        channel.isStopped = true;
        return running(1);
      },
    ],
  });
  channel.adopt(running(0));
  await channel.advance();
  assert.equal(channel.job, stopped);
  channel.adopt(running(1));
  await channel.advance();
  assert.equal(sent.length, 1);
});

test("once a stop is answered, a lost step delays the way back no longer than it has to", async () => {
  const cleaning = {
    ...running(1),
    ok: false,
    completion_context: { placement: { stop_state: "returning" } },
  };
  const stopped = { ...running(1), ok: false, state: "stopped" };
  let loseStep = () => {};
  const { channel, sent, waits } = start({
    mission_cancel: [cleaning],
    mission_step: [() => new Promise((resolve) => (loseStep = () => resolve(unreachable))), stopped],
  });
  channel.adopt(running(0));
  const end = channel.advance();
  await new Promise(setImmediate);
  await channel.stop();
  assert.deepEqual(sent, ["mission_step a", "mission_cancel a"]);
  loseStep();
  await end;
  assert.deepEqual([sent.slice(2), waits, channel.job], [["mission_step a"], [50, 50], stopped]);
});

test("which jobs are moved on", async () => {
  const failed = { ...running(0), ok: false };
  const cleaning = { ...failed, completion_context: { placement: { stop_state: "returning" } } };
  const cases: [job: MissionJob, steps: Partial<Record<keyof typeof jobKinds, number>>][] = [
    [
      { ...done, state: "stopped" },
      { mission: 0, fullProgress: 0 },
    ],
    [failed, { mission: 0, objective: 0, practice: 0, fullProgress: 0 }],
    [cleaning, { mission: 1, objective: 1, practice: 0, fullProgress: 0 }],
  ];
  for (const [job, steps] of cases) {
    for (const [name, count] of Object.entries(steps)) {
      const kind = jobKinds[name as keyof typeof jobKinds];
      const { channel, sent } = start({ [kind.step]: [done] }, kind);
      channel.adopt(job);
      await channel.advance();
      assert.equal(sent.length, count, `${name}: ${JSON.stringify(job)}`);
    }
  }
});

test("only what tells of a job takes its place", () => {
  const cases: [reply: MissionJob, mission: boolean, fullProgress: boolean][] = [
    [running(1), true, true],
    [{ state: "idle" }, true, false],
    [{ ok: true, state: "idle" }, true, true],
    [unreachable, false, false],
    [{ ok: true, state: "running" }, false, false],
    [{ ok: true, id: "b" }, false, false],
    [{ ok: true, id: "b", state: "prepared" }, true, false],
  ];
  for (const [reply, ...expected] of cases) {
    const adopted = [jobKinds.mission, jobKinds.fullProgress].map((kind) => {
      const { channel } = start({}, kind);
      return channel.adopt(reply);
    });
    assert.deepEqual(adopted, expected, JSON.stringify(reply));
  }
});

const lost: MissionJob = { ok: false, message: "The game has not answered.", unanswered: true };

test("what starts a job is sent once, and a lost answer is settled by reading", async () => {
  const refusal = { ok: false, message: "Not now." };
  const old = { ...done, id: "old" };
  const cases: [reply: MissionJob, status: MissionJob, held: MissionJob, told?: MissionJob][] = [
    [running(0), {}, running(0)],
    [refusal, {}, old, refusal],
    [{ ...refusal, state: "idle" }, {}, old, { ...refusal, state: "idle" }],
    [lost, running(0), running(0)],
    [lost, old, old, lost],
    [lost, { state: "idle" }, old, lost],
    [lost, unreachable, old, lost],
  ];
  for (const [reply, status, held, told] of cases) {
    const { channel, sent } = start({ mission_start: [reply], mission_status: [status] });
    channel.adopt(old);
    assert.deepEqual(await channel.begin("mission_start", {}), told);
    assert.deepEqual(channel.job, held);
    assert.equal(sent.length, reply === lost ? 2 : 1);
  }
});

test("a job goes on only where the game still has it, and the player has not stopped it meanwhile", async () => {
  const halted = { ...running(2), ok: false, state: "stopped" };
  const told = { ok: false, message: "Lost.", unanswered: false };
  const cases: [status: MissionJob, resumed: boolean, held: MissionJob, told?: MissionJob][] = [
    [running(2), false, running(2)],
    [halted, true, running(3)],
    [{ ...halted, id: "b" }, false, running(1), told],
    [unreachable, false, running(1), told],
  ];
  for (const [status, resumed, held, refusal] of cases) {
    const { channel, sent } = start({ mission_status: [status], mission_resume: [running(3)] });
    channel.adopt(running(1));
    assert.deepEqual(await channel.takeUp("Lost."), refusal);
    assert.deepEqual([sent.includes("mission_resume a"), channel.job], [resumed, held]);
  }
  const { channel, sent } = start({ mission_status: [halted], mission_cancel: [halted] });
  channel.adopt(running(1));
  await Promise.all([channel.takeUp("Lost."), channel.stop()]);
  assert.deepEqual(sent, ["mission_status", "mission_cancel a"]);
});

test("a stop ends the steps at once; the game may still have to tidy up", async () => {
  const stopped = { ...running(2), ok: false, state: "stopped" };
  const cleaning = {
    ...running(2),
    ok: false,
    completion_context: { placement: { stop_state: "returning" } },
  };
  const cases: [receipt: MissionJob, status: MissionJob, held: MissionJob, told?: MissionJob][] = [
    [stopped, {}, stopped],
    [lost, stopped, stopped],
    [lost, running(2), running(2), lost],
    [lost, unreachable, running(1), lost],
    [cleaning, {}, stopped],
  ];
  for (const [receipt, status, held, told] of cases) {
    const { channel, sent } = start({
      mission_cancel: [receipt],
      mission_status: [status],
      mission_step: [stopped],
    });
    channel.adopt(running(1));
    const end = channel.advance();
    assert.deepEqual(await channel.stop(), told);
    await end;
    // Whoever goes on with it moves on only what the game still has to do.
    await channel.advance();
    assert.deepEqual(channel.job, held);
    assert.equal(sent.includes("mission_step a"), receipt === cleaning);
  }
});

test("a job that still runs after its stop moves on only where its next step may end it", async () => {
  const cases: [name: keyof typeof jobKinds, isMoved: boolean, steps: number][] = [
    ["mission", true, 1],
    ["mission", false, 0],
    ["objective", true, 0],
    ["practice", true, 0],
    ["fullProgress", true, 1],
    ["fullProgress", false, 0],
  ];
  for (const [name, isMoved, steps] of cases) {
    const kind = jobKinds[name];
    const { channel, sent } = start({ [kind.cancel]: [running(1)], [kind.step]: [done] }, kind);
    channel.adopt(running(1));
    const end = isMoved ? channel.advance() : undefined;
    await channel.stop();
    await end;
    await channel.advance();
    assert.equal(sent.length, 1 + steps, `${name}, ${isMoved}`);
  }
});

test("what a command has told meanwhile is newer than the answer to a question", async () => {
  const { channel } = start({ mission_status: [running(0)] });
  channel.adopt(running(0));
  const answer = channel.read();
  channel.adopt(done);
  assert.equal(await answer, done);
});

test("a job that runs by itself is looked at until it ends, twenty times at most", async () => {
  const cases: [job: MissionJob, statuses: MissionJob[], reads: number, held: MissionJob][] = [
    [running(0), [running(1), done], 2, done],
    [running(0), [running(1)], 20, running(1)],
    [running(0), [unreachable], 20, running(0)],
    [running(0), [{ ...running(0), id: "b" }], 1, { ...running(0), id: "b" }],
    [{ ...running(0), coordinated: true }, [], 0, { ...running(0), coordinated: true }],
    [done, [], 0, done],
  ];
  for (const [job, statuses, reads, held] of cases) {
    const { channel, sent } = start({ mission_objective_status: statuses }, jobKinds.objective);
    channel.adopt(job);
    await channel.watch();
    assert.deepEqual([sent.length, channel.job], [reads, held]);
  }
});
