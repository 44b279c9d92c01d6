import assert from "node:assert/strict";
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { test } from "node:test";
import { endHostAfter } from "../../../../test/ending_host.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { decryptSave, encryptSave } from "../../save_files/host/index.ts";
import type { ReplaySpec } from "../shared/replay_spec.ts";
import { createSaveAccess } from "./save_access.ts";
import { createSaveReplayService } from "./save_replay_service.ts";

const ACCOUNT = "76561190000000001";
const ALICE = "a".repeat(32);
const BOB = "b".repeat(32);
const textOf = (guid: string, mission: string) => `guid: ${guid}\nmission: ${mission}\nitems: '@Ug!rare'\n`;

const folder = temporaryFolder();
const disk = join(folder, "disk");
const saveRoot = join(disk, "saves");
const storage = join(disk, "profile", "mission-replay");
const save = join(saveRoot, ACCOUNT, "1.sav");
const original = Buffer.from(encryptSave(textOf(ALICE, "played"), ACCOUNT));

const spec: ReplaySpec = {
  kind: "selection",
  mission: "Beach",
  title: "Beach",
  section: {
    world: "Coast_P",
    checkpoint: 0,
    placement: "native",
    // So the save is edited again once the character has come to the mission's map.
    station_location: { x: 0, y: 0, z: 0 },
    restore_active_objectives: ["Arrive"],
  },
};

const none = () => assert.fail();

let loaded = BOB;

/** A game that loads whom it is asked for, and agrees to everything else. */
const startHost = () =>
  createSaveReplayService({
    storage,
    saves: createSaveAccess({
      saveRoot,
      async helper({ action, yaml }) {
        const [, guid = ""] = /^guid: (\w+)/.exec(yaml) ?? [];
        const edited = yaml.replace(/mission: .+/, "mission: replayed");
        return { ok: true, ...(action === "edit" ? { yaml: edited, receipt: {} } : { guid }) };
      },
      decrypt: async (bytes, account) => new TextDecoder().decode(decryptSave(bytes, account)),
      encrypt: async (yaml, account) => encryptSave(yaml, account),
    }),
    request: async (action, { role } = {}) => {
      if (role) loaded = role === "original" ? ALICE : BOB;
      const isBegun = action.endsWith("begin");
      const game = { session: "s", pid: 1, loaded: true, world: "coast_p", lease: null, at_station: true };
      return { ok: true, ...game, guid: isBegun ? ALICE : loaded, ...(isBegun && { spec }) };
    },
    bookmarks: () => ({ readBookmark: none, bookmarks: none, saveBookmark: none }),
    wait: async () => {},
  });

const START = { mission: "Beach", checkpoint: 0, acknowledge_shared_progress: true };

const isOriginal = () => readFileSync(save).equals(original);
const textIn = (file: string) => new TextDecoder().decode(decryptSave(readFileSync(file), ACCOUNT));

/** What the host does when it ends, and what it has done before. */
const moves: readonly [name: string, before: readonly string[], last: string][] = [
  ["starts", [], "start"],
  ["edits the save", ["start"], "advance"],
  ["edits the save a second time", ["start", ...Array(7).fill("advance")], "advance"],
  ["begins another run", ["start", "advance", "stop"], "start"],
  ["restores the save", ["start", "advance", "stop"], "restore"],
];

for (const [name, before, last] of moves) {
  test(`the host may end at any moment while it ${name}`, async (context) => {
    rmSync(disk, { recursive: true, force: true });
    mkdirSync(dirname(save), { recursive: true });
    writeFileSync(save, original);
    const host = startHost();
    for (const action of before) assert.equal((await host.dispatch(action, START)).ok, true, action);
    const snapshot = join(folder, "snapshot");
    rmSync(snapshot, { recursive: true, force: true });
    cpSync(disk, snapshot, { recursive: true });

    for (let steps = 0; ; steps++) {
      rmSync(disk, { recursive: true });
      cpSync(snapshot, disk, { recursive: true });
      const hasEnded = await endHostAfter(steps, () => startHost().dispatch(last, START));
      if (!hasEnded) return context.diagnostic(`${steps} ends`);
      const when = `after step ${steps}`;
      if (!isOriginal()) assert.equal(textIn(save), textOf(ALICE, "replayed"), when);

      // A player may put a copy back by hand.
      for (const file of readdirSync(disk, { recursive: true, encoding: "utf8" })) {
        if (file.endsWith(".sav")) assert.doesNotThrow(() => textIn(join(disk, file)), `${when} ${file}`);
      }

      const next = startHost();
      const { backups = [] } = await next.dispatch("backup_list");
      const first = backups.at(-1);
      // What has been edited can be put back.
      assert.ok(isOriginal() || first, when);
      await next.dispatch("stop");
      const restored = await next.dispatch("restore", { id: first?.id });
      assert.ok(restored.ok || restored.message === "There is no pre-replay backup", when);
      assert.ok(isOriginal(), when);
      assert.equal((await next.dispatch("start", START)).state, "await_other", when);
    }
  });
}
