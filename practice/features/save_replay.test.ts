/*
 * Plays whole replays against encrypted save files in a temporary folder, with a clock that moves
 * only when a test says so. The object from play sends commands through perform and adds the id
 * and session of the replay that has begun. One test follows a mission from another map through
 * two rounds of changing characters and editing the save. The other provokes the refusals and
 * looks at the record of calls. Both use the same set of files.
 */
import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { test } from "node:test";
import type {
  ReplayCapture,
  ReplayGameStatus,
} from "../../app/features/mission_replay/shared/game_commands.ts";
import { decryptSave, encryptSave } from "../../app/features/save_files/host/index.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { type CharacterSave, saveOfText, textOfSave } from "../character_save.ts";
import type { Payload } from "../feature.ts";
import { writePracticeSaves } from "../saves.ts";
import { perform, startGameState } from "../state.ts";

const saves = await writePracticeSaves(temporaryFolder());
const ALICE = "5b1f0c2e7d4a4e0b9c6d3a8f1e2d4c5b";
const BOB = "c0ffee0012344abc8def0123456789ab";
const slots = { original: "C_1", other: "C_2" };

const textOf = (file: string) => new TextDecoder().decode(decryptSave(readFileSync(file), saves.account));

/**
 * The file is decrypted, changed in place and encrypted again for the same account, as the game
 * expects to read it.
 */
function edit(file: string, change: (save: CharacterSave) => void): void {
  const save = saveOfText(textOf(file));
  change(save);
  writeFileSync(file, encryptSave(textOfSave(save), saves.account));
}

function play(party = ["Alice"]) {
  const state = startGameState(party, saves);
  let now = 1_000_000;
  const game = {
    state,
    session: {} as Payload,
    // Two seconds outlast the 1500 ms of a journey and the 1000 ms until the surroundings stand.
    wait(ms = 2000) {
      now += ms;
    },
    do<Reply = Record<string, unknown>>(name: string, payload: Payload = {}) {
      const action = `mission_save_replay_${name}`;
      // The payload comes last, so a test can pose as another replay by giving its own id.
      return perform(state, action, { ...game.session, ...payload }, now) as Reply & {
        ok: boolean;
        message?: string;
      };
    },
    status: () => game.do<ReplayGameStatus>("status"),
    begin(mission: string, checkpoint: number, more: Payload = {}) {
      const allowed = { acknowledge_shared_progress: true, mission, checkpoint, ...more };
      const reply = game.do("begin", { id: "run", ...allowed });
      // A refused begin leaves the former id and session in use.
      if (reply.ok) game.session = { id: "run", session: reply.session };
      return reply;
    },
    load(role: "original" | "other", cycle = 0) {
      const reply = game.do("loader_select", { role, cycle, slot: slots[role] });
      assert.equal(reply.ok, true, reply.message);
      // Selecting succeeds at once, but the character is gone until the clock has moved on.
      assert.equal(game.status().loaded, false);
      game.wait();
    },
  };
  return game;
}

const MISSION = "mission_main_cowbell0";

/** What the application does with the save of a character that the game has let go. */
const goBack = (objectives: string[]) =>
  edit(saves.alice, ({ missions }) => {
    // Sets the mission back to its first checkpoint, over whatever the game had saved for it.
    missions.records[MISSION] = { status: "Active", checkpoint: 0, objectives };
  });

test("a mission that begins on another map needs its save edited twice", () => {
  const game = play();
  const before = textOf(saves.alice);
  const { guid, spec } = game.begin(MISSION, 0) as unknown as ReplayCapture;
  assert.equal(guid, ALICE);
  const { initial_objectives: objectives = [], world, location } = spec.section;
  const isReady = () => game.do("check").boundary_ready;

  game.load("other");
  assert.equal(game.status().guid, BOB);
  goBack(objectives);
  game.load("original");
  // The save says checkpoint 0, but the character stands on another map, so forgetObjectives has
  // moved the progress on to 1.
  assert.equal(isReady(), false, "begun elsewhere");
  assert.equal(game.do("travel").ok, true);
  assert.equal(game.status().travel_loaded, false);
  game.wait();
  assert.equal(game.status().world, world.toLowerCase());

  // The new cycle gives these calls keys of their own; with cycle 0 they would be refused as sent
  // twice. The map is now the right one, so checkpoint 0 survives the load.
  game.load("other", 1);
  goBack(objectives);
  game.load("original", 1);
  assert.equal(isReady(), true);

  game.wait();
  assert.equal(game.do("placement_ready").placement_ready, true);
  game.do("place", { cycle: 0 });
  assert.deepEqual(game.state.position, location);
  // Nothing is tracked yet, so the encounter cannot be ready, however late it is.
  assert.equal(game.do("check", { encounter: true }).encounter_ready, false);
  game.do("track");
  game.wait();
  assert.equal(game.do("check", { encounter: true }).encounter_ready, true);
  game.do("close");
  assert.equal(game.status().lease, null);

  game.wait(10_000);
  // capture needs no lease and therefore still answers after close.
  const capture = game.do<ReplayCapture>("capture");
  assert.deepEqual([capture.spec.mission, capture.spec.section.placement], [MISSION, "exact"]);
  game.state.missions.progress.set(MISSION, 3);
  assert.match(game.do("capture").message ?? "", /No mission/);
  // What the game wrote meanwhile differs in the missions alone.
  const [old, now] = [before, textOf(saves.alice)].map((text) => ({ ...saveOfText(text), missions: {} }));
  assert.deepEqual(now, old);
  assert.equal(saveOfText(textOf(saves.alice)).missions.tracked, MISSION);
});

test("one replay at a time has the game, and each of its commands runs once", () => {
  const game = play(["Alice", "Dan"]);
  // The refusals up to the first successful begin leave no lease behind, so each attempt meets
  // only the obstacle it is meant to show.
  assert.match(game.begin(MISSION, 0).message ?? "", /Visitors must leave/);
  game.state.players.pop();
  assert.match(game.begin(MISSION, 0, { acknowledge_shared_progress: false }).message ?? "", /not allowed/);
  assert.match(game.begin(MISSION, 2).message ?? "", /No save/);
  assert.match(game.do("travel").message ?? "", /No replay/);
  assert.equal(game.begin(MISSION, 0).ok, true);
  assert.match(game.begin(MISSION, 0).message ?? "", /Another replay/);
  assert.match(game.do("close", { id: "other" }).message ?? "", /Another replay/);

  // Without this wait the character would not have settled; place would fail and its key would be
  // used up all the same.
  game.wait();
  assert.equal(game.do("place", { cycle: 0 }).ok, true);
  assert.match(game.do("place", { cycle: 0 }).message ?? "", /sent twice/);
  // A command that fails is remembered too, with ok false.
  game.do("loader_select", { role: "other", cycle: 0, slot: "C_9" });
  const { calls } = game.status();
  assert.deepEqual(
    Object.entries(calls ?? {}).map(([key, { result }]) => [key, result?.ok]),
    [
      ["place_0", true],
      ["loader_select_other_0", false],
    ],
  );
});
