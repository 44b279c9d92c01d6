import assert from "node:assert/strict";
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { textOfSave } from "../../../../practice/character_save.ts";
import { type ReplayWorld, replayWorld } from "../../../../test/replay_world.ts";
import { encryptSave } from "../../save_files/host/index.ts";
import type { ReplaySpec } from "../shared/replay_spec.ts";
import type { SaveReplayReply } from "../shared/save_replay.ts";

const START = {
  mission: "Mission_Main_Beach",
  checkpoint: 1,
  acknowledge_shared_progress: true,
  automatic: true,
};

/** These change something in the game. */
const isCommand = (name: string) =>
  /^(begin|loader_(refresh|select)|picker|travel|.*place|refresh)$/.test(name);

const copyOf = ({ storage }: ReplayWorld, { id = "" }: SaveReplayReply, name: string) =>
  join(storage, "runs", id, name);

test("a run brings the character back to the chosen point, and all else in his save stays", async () => {
  const world = await replayWorld();
  const { alice, bob } = world.files;
  const original = { alice: readFileSync(alice), bob: readFileSync(bob), save: world.saveIn(alice) };
  const host = world.startHost();
  const started = await host.dispatch("start", START);
  const ended = await world.finish(host);
  assert.deepEqual([ended.state, ended.active, ended.saveName], ["ready", false, "1.sav"]);
  assert.match(ended.message ?? "", /^Mission state loaded at the selected section’s starting waypoint\./);

  assert.deepEqual(readFileSync(copyOf(world, started, "before.sav")), original.alice);
  const { missions, ...others } = world.saveIn(copyOf(world, started, "candidate.sav"));
  const { missions: before, ...othersBefore } = original.save;
  assert.deepEqual(others, othersBefore);
  const { [START.mission]: replayed, ...records } = missions.records;
  const { [START.mission]: _, ...recordsBefore } = before.records;
  assert.deepEqual([replayed?.checkpoint, replayed?.status], [1, "Active"]);
  assert.deepEqual(records, recordsBefore);
  assert.deepEqual(readFileSync(bob), original.bob);
});

test("restoring brings back the old save to the byte, and keeps the one that it replaces", async () => {
  const world = await replayWorld();
  const { alice } = world.files;
  const original = readFileSync(alice);
  const host = world.startHost();
  await host.dispatch("start", START);
  const ended = await world.finish(host);
  const refused = await host.dispatch("restore");
  assert.match(refused.message ?? "", /^Choose another existing character/);
  assert.equal(refused.ok, false);

  world.load("C_2");
  const replaced = readFileSync(alice);
  const restored = await host.dispatch("restore");
  assert.deepEqual([restored.ok, restored.state], [true, "restored"]);
  assert.deepEqual(readFileSync(alice), original);
  assert.deepEqual(readFileSync(copyOf(world, ended, `before-restore-${world.now}.sav`)), replaced);
});

test("a save that was put back is told so, though the game falls silent right after it", async () => {
  const world = await replayWorld();
  const { alice } = world.files;
  const original = readFileSync(alice);
  const host = world.startHost();
  const restored = ["restored", true, "The pre-replay backup is restored."];
  const silentOnceRestored = async () => {
    world.road = (name, perform) => {
      if (name !== "restore_guard") throw new Error("No answer.");
      return perform();
    };
    const { state, ok, message = "" } = await host.dispatch("restore");
    world.road = (_name, perform) => perform();
    assert.deepEqual(readFileSync(alice), original);
    return [state, ok, message.slice(0, 34)];
  };
  await host.dispatch("start", START);
  await world.finish(host);
  world.load("C_2");
  assert.deepEqual(await silentOnceRestored(), restored);

  // The game still holds this run, which can be stopped later.
  await host.dispatch("start", START);
  while ((await host.dispatch("advance")).state !== "open_original") world.now += 1500;
  assert.deepEqual(await silentOnceRestored(), ["open_original", ...restored.slice(1)]);
  // The next replay would be that of the character who is loaded now.
  const { state, message = "" } = await host.dispatch("stop");
  assert.equal(state, "stopped");
  assert.match(message, /^Replay stopped\..* Load your original character/);
});

test("of several replays each can be taken back, and so can a restore", async () => {
  const world = await replayWorld();
  const { alice } = world.files;
  const original = readFileSync(alice);
  const missions = ["Mission_Main_PrisonPrologue", "Mission_Main_Grasslands2"];
  for (const mission of missions) {
    const host = world.startHost();
    await host.dispatch("start", { ...START, checkpoint: 0, mission });
    assert.equal((await world.finish(host)).state, "ready");
  }
  world.load("C_2");
  const played = readFileSync(alice);
  // The record of the last run is lost as well.
  rmSync(join(world.storage, "active.json"));
  const { dispatch } = world.startHost();
  const backups = async () => (await dispatch("backup_list")).backups ?? [];
  const restore = async (id?: string) => {
    world.now++;
    const { ok, message } = await dispatch("restore", { id });
    assert.equal(ok, true, message);
    return readFileSync(alice);
  };
  const [, oldest, ...others] = await backups();
  assert.deepEqual(others, []);
  assert.deepEqual(await restore(oldest?.id), original);
  const [replaced] = await backups();
  assert.equal(replaced?.mission, "");
  assert.deepEqual(await restore(replaced?.id), played);
  // Whoever names none means that of the last run.
  for (const id of [undefined, "../../1"]) {
    assert.equal((await dispatch("restore", { id })).message, "There is no pre-replay backup");
  }
});

test("what became of the save meanwhile does not keep the old one from coming back", async () => {
  const world = await replayWorld();
  const { alice, bob } = world.files;
  const original = readFileSync(alice);
  const host = world.startHost();
  await host.dispatch("start", START);
  await world.finish(host);
  world.load("C_2");

  // The game refuses another replay. Nobody gets back what was before an earlier one unless he asks for that.
  world.game.save_replay.paused = "Save-backed replay is paused for Steam game 1.11.";
  assert.equal((await host.dispatch("start", START)).backupAvailable, false);
  assert.equal((await host.dispatch("restore")).message, "There is no pre-replay backup");
  const [backup] = (await host.dispatch("backup_list")).backups ?? [];

  const spoils: [spoil: () => void, isRestored: boolean][] = [
    [() => chmodSync(alice, 0o444), false],
    [() => rmSync(alice), true],
    [() => truncateSync(alice, 100), true],
    // The player has made a new character in its place.
    [() => copyFileSync(bob, alice), false],
  ];
  for (const [spoil, isRestored] of spoils) {
    spoil();
    const spoilt = existsSync(alice) ? readFileSync(alice) : undefined;
    const { ok, message } = await world.startHost().dispatch("restore", { id: backup?.id });
    assert.equal(ok, isRestored, message);
    assert.deepEqual(readFileSync(alice), isRestored ? original : spoilt);
    world.now++;
  }
});

test("every way through a run leads to the mission", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  const ways: [mission: string, lead: RegExp, passes: string[]][] = [
    ["Mission_Main_PrisonPrologue", /^Saved mission state loaded using the game’s respawn point/, []],
    ["Mission_Main_Grasslands1", /starting waypoint\./, ["station_check", "station_place"]],
    ["Mission_Main_Grasslands2", /^Mission state loaded at the native spawn station; the/, ["station_check"]],
    ["mission_main_cowbell0", /starting waypoint\./, ["station_check"]],
  ];
  for (const automatic of [true, false]) {
    for (const [mission, lead, passes] of ways) {
      world.sent = [];
      await host.dispatch("start", { ...START, checkpoint: 0, mission, automatic });
      const { state, message = "" } = await world.finish(host);
      assert.deepEqual([state, mission], ["ready", mission], message);
      assert.match(message, lead);
      for (const name of passes) assert.ok(world.sent.includes(name), `${mission} ${name}`);
      assert.equal(world.sent.includes("picker"), !automatic);
      assert.equal(world.saveIn(world.files.alice).missions.records[mission]?.checkpoint, 0);
    }
  }
});

test("a character who can't be put back after his refresh stays at the station, and is not loaded once more", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  world.road = (name, perform) => {
    if (name === "placement_ready") return { ok: true, placement_ready: !world.sent.includes("refresh") };
    const reply = perform();
    if (name === "begin") {
      const { section } = reply.spec as ReplaySpec;
      Object.assign(section, { refresh_after_load: true, restore_active_objectives: ["Arrive"] });
      world.game.place = { map: section.world, station: "" };
    }
    return reply;
  };
  await host.dispatch("start", { ...START, mission: "Mission_Main_Grasslands2" });
  const { state, message } = await world.finish(host);
  assert.equal(state, "ready", message);
  assert.match(message ?? "", /at the native spawn station/);
});

test("a run goes on though every answer to a command is lost", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  world.road = (name, perform) => {
    const reply = perform();
    if (isCommand(name)) throw new Error("No answer.");
    return reply;
  };
  assert.deepEqual(await summaryOf(host.dispatch("start", START)), ["uncertain", "No answer."]);
  let status = await host.dispatch("advance");
  while (status.active) {
    world.now += 1500;
    status = await host.dispatch("advance");
  }
  assert.equal(status.state, "ready", status.message);
  const commands = world.sent.filter(isCommand);
  assert.equal(commands.filter((name) => name === "travel").length, 1);
  assert.equal(commands.length, 13);
});

async function summaryOf(reply: Promise<SaveReplayReply>) {
  const { state, message } = await reply;
  return [state, message];
}

test("a run goes on though the host ends with every command", async () => {
  const world = await replayWorld();
  let ended = () => {};
  world.road = (name, perform) => {
    const reply = perform();
    if (!isCommand(name)) return reply;
    ended();
    return new Promise(() => {});
  };
  let hosts = 0;
  let action = "start";
  for (let host = world.startHost(); ; ) {
    const end = new Promise<undefined>((resolve) => {
      ended = () => resolve(undefined);
    });
    const status = await Promise.race([host.dispatch(action, START), end]);
    action = "advance";
    world.now += 1500;
    if (!status) {
      hosts++;
      host = world.startHost();
    } else if (!status.active) {
      assert.equal(status.state, "ready", status.message);
      break;
    }
  }
  assert.equal(hosts, 13);
});

test("no replay begins beside a run that would go on with the other character, whoever asks for it", async () => {
  const world = await replayWorld();
  const { dispatch } = world.startHost();
  const run = { id: "run", ok: true, state: "running", index: 0, players: ["Alice"], coordinated: true };
  for (const name of ["mission", "mission_objective", "mission_practice", "full_progress"] as const) {
    world.game.mission_jobs = { [name]: run };
    const { active, message } = await dispatch("start", START);
    assert.deepEqual([active, message], [false, "Finish or stop the other mission run first"], name);
  }
  world.game.mission_jobs = { full_progress: { ...run, state: "stopped" } };
  // Nobody knows of a run whose status got lost.
  world.road = (name, perform) => (name === "mission_status" ? { ok: false, unanswered: true } : perform());
  const { active, message = "" } = await dispatch("start", START);
  assert.deepEqual([active, message.slice(0, 22)], [false, "The game has not told "]);
  world.road = (_name, perform) => perform();
  assert.equal((await dispatch("start", START)).active, true);
});

test("whoever has stopped a run before his save was edited keeps it as it was", async () => {
  const world = await replayWorld();
  const original = readFileSync(world.files.alice);
  const host = world.startHost();
  const { encrypt } = world.saves;
  let stopping: Promise<SaveReplayReply> | undefined;
  world.saves.encrypt = (...save) => {
    stopping = host.dispatch("stop");
    return encrypt(...save);
  };
  await host.dispatch("start", START);
  while (!stopping) {
    world.now += 1500;
    await host.dispatch("advance");
  }
  assert.equal((await stopping).state, "stopped");
  assert.deepEqual(readFileSync(world.files.alice), original);

  world.saves.encrypt = encrypt;
  world.load("C_1");
  await host.dispatch("start", START);
  // The game is loading the other character, and hears nothing of it.
  world.road = () => assert.fail("No answer.");
  assert.equal((await host.dispatch("stop")).ok, false);
  world.road = (_name, perform) => perform();
  assert.equal((await world.finish(host)).state, "stopped");
  assert.deepEqual(readFileSync(world.files.alice), original);

  world.load("C_1");
  await host.dispatch("start", START);
  assert.equal((await world.finish(host)).state, "ready");
});

test("a command that never arrived is not sent again, and the run can be stopped", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  world.road = (name, perform) => {
    if (name === "travel") throw new Error("No answer.");
    return perform();
  };
  await host.dispatch("start", START);
  const unclear =
    /^(No answer\.|An action result is unknown\. Check status to reconcile it; it will not be resent\.)$/;
  assert.match((await world.finish(host)).message ?? "", unclear);
  for (let looks = 0; looks < 3; looks++) await host.dispatch("advance");
  assert.equal(world.sent.filter((name) => name === "travel").length, 1);
  assert.equal(
    (await host.dispatch("start", START)).message,
    "An earlier replay needs inspection or closure",
  );
  assert.equal((await host.dispatch("stop")).active, false);
  world.road = (_name, perform) => perform();
  await host.dispatch("start", START);
  assert.equal((await world.finish(host)).state, "ready");
});

test("a start that can't be has no effect, and says why for as long as it matters", async () => {
  const world = await replayWorld(["Alice", "Bob"]);
  const { dispatch } = world.startHost();
  const wrong: [payload: object, message: string][] = [
    [{ acknowledge_shared_progress: "true" }, "Acknowledge replay changes first"],
    [{ fog_mode: "keep" }, "Choose leave, clear or restore for map fog"],
  ];
  for (const [payload, message] of wrong) {
    assert.deepEqual(await summaryOf(dispatch("start", { ...START, ...payload })), ["idle", message]);
  }
  const { alice } = world.files;
  const original = readFileSync(alice);
  // The other save is as a copy that the player has made here.
  writeFileSync(alice, "GVAS");
  assert.equal((await dispatch("status")).onlyLive, true);
  const closedMessage =
    "This build can't open the game's encrypted saves. Choose \"Live reset\" as the replay method.";
  for (const action of ["start", "bookmark_save"]) {
    assert.deepEqual(await summaryOf(dispatch(action, { ...START, name: "Mill" })), ["idle", closedMessage]);
  }
  writeFileSync(alice, original);
  assert.deepEqual([existsSync(world.storage), world.sent], [false, []]);

  const refusal = ["uncertain", "Visitors must leave before a mission is replayed."];
  assert.deepEqual(await summaryOf(dispatch("start", START)), refusal);
  assert.deepEqual(await summaryOf(dispatch("advance")), refusal);
  assert.deepEqual(await summaryOf(dispatch("advance")), refusal);
  assert.equal((await dispatch("stop")).state, "stopped");

  world.game.save_replay.paused = "Save-backed replay is paused for Steam game 1.11.";
  const paused = await dispatch("start", START);
  assert.deepEqual([paused.state, paused.active], ["failed", false]);
  world.game.save_replay.paused = "";
  world.game.players.pop();
  assert.equal((await dispatch("start", START)).active, true);
});

test("a record that is lost does not stand in the way of another replay", async () => {
  const world = await replayWorld();
  mkdirSync(world.storage);
  writeFileSync(join(world.storage, "active.json"), "{}");
  const { dispatch } = world.startHost();
  await assert.rejects(dispatch("status"), { message: "Invalid replay journal identity" });
  const { ok, active, message = "" } = await dispatch("status");
  assert.deepEqual([ok, active], [false, false]);
  assert.match(message, /^The record of the last replay can't be read: Invalid replay journal identity\./);
  assert.equal((await dispatch("start", START)).state, "auto_other_0");
});

test("of two saves of the same character none is edited", async () => {
  const world = await replayWorld();
  const { alice, folder } = world.files;
  const copy = join(folder, "7.sav");
  copyFileSync(alice, copy);
  const original = readFileSync(alice);
  const host = world.startHost();
  await host.dispatch("start", START);
  assert.deepEqual(await summaryOf(world.finish(host)), [
    "failed",
    "The original character save is missing or ambiguous; no save was edited",
  ]);
  for (const file of [alice, copy]) assert.deepEqual(readFileSync(file), original);
});

test("a save that changes at the last moment, or is locked, stays as it is", async () => {
  const world = await replayWorld();
  const { alice } = world.files;
  const newer = encryptSave(textOfSave({ ...world.saveIn(alice), map_fog: {} }), world.files.account);
  const host = world.startHost();
  const candidate = (id = "") => join(world.storage, "runs", id, "candidate.sav");
  const { id } = await host.dispatch("start", START);
  world.road = (_name, perform) => {
    if (existsSync(candidate(id))) writeFileSync(alice, newer);
    return perform();
  };
  const changed = ["uncertain", "Original save changed before installation"];
  assert.deepEqual(await summaryOf(world.finish(host)), changed);
  assert.deepEqual(await summaryOf(host.dispatch("advance")), changed);
  assert.deepEqual(readFileSync(alice), Buffer.from(newer));
  world.road = (_name, perform) => perform();
  await host.dispatch("stop");

  world.load("C_1");
  chmodSync(alice, 0o444);
  await host.dispatch("start", START);
  const [state, message] = await summaryOf(world.finish(host));
  assert.equal(state, "failed");
  assert.match(message ?? "", /^The character's save is read-only/);
});

test("a run that can't be written down says so, and goes on once it can be", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  await host.dispatch("start", START);
  const journal = join(world.storage, "active.json");
  rmSync(journal);
  mkdirSync(journal);
  const told = await world.finish(host);
  assert.deepEqual([told.ok, (await host.dispatch("status")).message], [false, told.message]);
  rmdirSync(journal);
  assert.equal((await world.finish(host)).state, "ready");
});

test("a run ends with the game that it began in", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  await host.dispatch("start", START);
  world.game.save_replay.pid++;
  const interrupted = await host.dispatch("advance");
  assert.deepEqual([interrupted.state, interrupted.active], ["interrupted", true]);
  const sent = world.sent.length;
  await host.dispatch("advance");
  assert.equal(world.sent.length, sent);
  assert.deepEqual([(await host.dispatch("stop")).state], ["stopped"]);
});

test("no save is edited once the player has loaded a third character", async () => {
  const world = await replayWorld();
  const { alice, folder, account } = world.files;
  const cara = world.saveIn(alice);
  cara.state.char_guid = "c".repeat(32);
  const newest = join(folder, "3.sav");
  writeFileSync(newest, encryptSave(textOfSave(cara), account));
  utimesSync(newest, 4e9, 4e9);
  const original = readFileSync(alice);
  const { dispatch } = world.startHost();
  await dispatch("start", START);
  world.load("C_2");
  assert.deepEqual(await summaryOf(dispatch("advance")), [
    "failed",
    "An unexpected character loaded; setup stopped before further save edits.",
  ]);
  assert.deepEqual(readFileSync(alice), original);
});

test("a save that the game is writing is waited for, but not for long", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  const { decode } = world.saves;
  const cases: [seconds: number, state: string][] = [
    [9, "ready"],
    [13, "failed"],
  ];
  for (const [seconds, state] of cases) {
    let first = 0;
    world.saves.decode = async (file) => {
      if (!world.sent.includes("travel")) return decode(file);
      first ||= world.now;
      if (world.now - first > seconds * 1000) return decode(file);
      throw Object.assign(new Error("It is being written."), { code: "EBUSY" });
    };
    world.sent = [];
    await host.dispatch("start", { ...START, mission: "Mission_Main_PrisonPrologue" });
    assert.equal((await world.finish(host)).state, state);
  }
});

test("whoever asks for a step while one is made gets the outcome of that one", async () => {
  const world = await replayWorld();
  const { dispatch } = world.startHost();
  const replies = await Promise.all([dispatch("start", START), dispatch("advance"), dispatch("advance")]);
  assert.deepEqual(replies[1], replies[0]);
  assert.deepEqual(replies[2], replies[0]);
  assert.equal((await dispatch("status")).state, "auto_other_0");
  assert.equal((await dispatch("constructor")).message, "Unsupported replay operation");
});

test("a bookmark brings the character back to where he stood, from another map as well", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  const { game } = world;
  const place = { ...game.position };
  const kept = await host.dispatch("bookmark_save", { name: " Before the gate " });
  const [bookmark] = kept.bookmarks ?? [];
  assert.deepEqual([bookmark?.name, bookmark?.exactLocation], ["Before the gate", true], kept.message);
  const { tracked } = world.saveIn(world.files.alice).missions;

  for (const map of [bookmark?.world ?? "", "Elsewhere_P"]) {
    world.sent = [];
    game.missions.progress.set(tracked, 2);
    game.place = { map, station: "" };
    game.position = { x: 0, y: 0, z: 0 };
    const started = await host.dispatch("bookmark_start", { ...START, id: bookmark?.id });
    const during = await host.dispatch("bookmark_save", { name: "Now" });
    assert.equal(during.message, "Finish or stop replay setup before bookmarking");
    const ended = await world.finish(host);
    assert.equal(ended.state, "ready", ended.message);
    assert.match(ended.message ?? "", /^Bookmarked mission state loaded at the saved point\./);
    assert.deepEqual(game.position, place);
    assert.equal(world.saveIn(world.files.alice).missions.records[tracked]?.checkpoint, started.checkpoint);
    const isFromElsewhere = map === "Elsewhere_P";
    assert.equal(world.sent.includes("travel"), isFromElsewhere);
    assert.equal(existsSync(copyOf(world, started, "before-entry-refresh.sav")), isFromElsewhere);
  }
});

test("a run goes on though the computer's clock is put back", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  await host.dispatch("start", START);
  while ((await host.dispatch("advance")).state !== "auto_original_0") world.now += 1500;
  world.now -= 600_000;
  const putBack = world.now;
  assert.equal((await world.finish(host)).state, "ready");
  assert.ok(world.now - putBack < 120_000);
});

test("a phase that does not come to its end fails the run", async () => {
  const world = await replayWorld();
  const host = world.startHost();
  await host.dispatch("start", START);
  let travelling = 0;
  world.road = (name, perform) => {
    if (name === "travel") travelling = world.now;
    return name === "status" ? { ...perform(), travel_loaded: false } : perform();
  };
  const { state, message } = await world.finish(host);
  const told = "Replay preparation did not settle; no action was repeated. Your backup is retained.";
  assert.deepEqual([state, message], ["failed", told]);
  assert.ok(world.now - travelling > 120_000 && world.now - travelling < 125_000);
});
