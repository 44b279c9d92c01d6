import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { test } from "node:test";
import { type CharacterSave, saveOfText, textOfSave } from "../../practice/character_save.ts";
import { callPython } from "../../test/call_python.ts";

interface Reply {
  ok: boolean;
  message?: string;
  yaml?: string;
  [field: string]: unknown;
}

const dispatch = (...requests: object[]) =>
  callPython<Reply>(requests.map((request) => ["mission_save_replay", "dispatch", request]));

const save: CharacterSave = {
  state: {
    char_guid: "0A1B2C3D-4E5F-6071-8293-A4B5C6D7E8F9",
    char_name: "missions: {} # Zoë",
    experience: [{ type: "Character", level: 50 }],
    inventory: { items: { backpack: { slot_0: { serial: "@Ugr$ZCm/&tH!t{KgK/Shxu>k" } } } },
    lostloot: {},
  },
  missions: {
    tracked: "Mission_Side_Fish",
    records: {
      Mission_Main_Beach: { status: "Completed", checkpoint: 3, objectives: [] },
      Mission_Side_Fish: { status: "Active", checkpoint: 1, objectives: ["Find the fish", "Say: hello"] },
    },
    world_state: { EmberCoast_P: ["The bridge is down"] },
  },
  map_fog: { EmberCoast_P: "00f3", Brasshaven_P: "e" },
};
const text = textOfSave(save);
const guid = "0a1b2c3d4e5f60718293a4b5c6d7e8f9";

const toPoint = (mission: string, checkpoint: number, more = {}) => ({
  kind: "selection",
  mission,
  section: { checkpoint, initial_objectives: ['Reach the "wreck"'] },
  ...more,
});

const record = (checkpoint: number) => ({
  status: "Active" as const,
  checkpoint,
  objectives: ['Reach the "wreck"'],
});

test("a mission goes back to a checkpoint, and nothing else in the save changes", () => {
  const cases: [mission: string, from: CharacterSave][] = [
    ["Mission_Main_Beach", save],
    ["Mission_Side_Fish", save],
    ["Mission_Never_Begun", save],
    ["Mission_Never_Begun", { ...save, missions: { tracked: "", records: {}, world_state: {} } }],
    // Whatever comes last has no line after it.
    ["Mission_Never_Begun", { state: save.state, map_fog: {}, missions: save.missions }],
  ];
  const spec = (mission: string) => toPoint(mission, 2, { fog_mode: "leave" });
  const edited = dispatch(
    ...cases.map(([mission, from]) => ({ action: "edit", yaml: textOfSave(from), spec: spec(mission) })),
  ).map(({ yaml = "", message }) => {
    assert.ok(yaml, message);
    return yaml;
  });
  for (const [index, [mission, from]] of cases.entries()) {
    const wanted = structuredClone(from);
    wanted.missions.records[mission] = record(2);
    assert.deepEqual(saveOfText(edited[index] ?? ""), wanted);
    const [before = [], after = []] = [textOfSave(from), edited[index]].map((save) => save?.split("\n"));
    const gone = before.filter((line) => !after.includes(line));
    assert.ok(gone.length <= 6, `these lines were the game's own:\n${gone.join("\n")}`);
  }
  const seen = dispatch(
    ...cases.map(([mission], index) => ({ action: "inspect", yaml: edited[index], spec: spec(mission) })),
  );
  for (const reply of seen) {
    assert.deepEqual(reply, { ok: true, guid, cursor: 2, mission_status: "Active" });
  }
});

test("the fog over the maps stays, goes, or comes back", () => {
  const fogs = { leave: save.map_fog, clear: { EmberCoast_P: "ffff", Brasshaven_P: "f" } };
  const all = { ...fogs, restore: { EmberCoast_P: "0000", Brasshaven_P: "0" } };
  const spec = (fog_mode: string) => toPoint("Mission_Side_Fish", 0, { fog_mode });
  const replies = dispatch(
    ...Object.keys(all).map((mode) => ({ action: "edit", yaml: text, spec: spec(mode) })),
  );
  const found = replies.map(({ yaml = "" }) => saveOfText(yaml).map_fog);
  assert.deepEqual(found, Object.values(all));
});

test("a bookmark brings back all missions, and keeps what the character has become since", () => {
  const spec = toPoint("Mission_Side_Fish", 1, { title: "Fish Story" });
  const [captured] = dispatch({ action: "bookmark_capture", yaml: text, spec });
  const bookmark = captured as Reply & { spec: object; snapshot: string };
  assert.deepEqual(saveOfText(bookmark.snapshot), { missions: save.missions });
  const sha256 = createHash("sha256").update(bookmark.snapshot).digest("hex");
  assert.deepEqual(bookmark.spec, { ...spec, kind: "bookmark", snapshot_sha256: sha256 });

  const later: CharacterSave = {
    state: { ...save.state, experience: [{ type: "Character", level: 60 }] },
    missions: { tracked: "", records: { Mission_Side_Fish: record(9) }, world_state: {} },
    map_fog: save.map_fog,
  };
  const replayed = { ...bookmark.spec, bookmark_snapshot: bookmark.snapshot };
  const [edited, ...refused] = dispatch(
    { action: "edit", yaml: textOfSave(later), spec: replayed },
    {
      action: "edit",
      yaml: text,
      spec: { ...replayed, bookmark_snapshot: `${bookmark.snapshot}state: {}\n` },
    },
    { action: "edit", yaml: text, spec: { ...replayed, section: { checkpoint: 2 } } },
    { action: "bookmark_capture", yaml: textOfSave(later), spec },
  );
  assert.deepEqual(saveOfText(edited?.yaml ?? ""), { ...later, missions: save.missions });
  const messages = [/changed after it was saved/, /can't be brought/, /Let the game autosave/];
  for (const [index, message] of messages.entries()) {
    assert.match(refused[index]?.message ?? "", message);
    assert.deepEqual(Object.keys(refused[index] ?? {}), ["ok", "message"]);
  }
});

test("a save in a form that nobody here knows is refused", () => {
  const unknown: [from: string | RegExp, to: string][] = [
    [/^missions:/m, "quests:"],
    [/^map_fog:/m, "map_fog: !new"],
    [/^map_fog:/m, "missions:\n  records: {}\nmap_fog:"],
    ["  records:", "  records: &all"],
    ["      checkpoint: 1\n", "      checkpoint: 1\n      step: 4\n"],
    ["      checkpoint: 1\n", "      checkpoint: one\n"],
    ["  records:", "   records:"],
    ["00f3", "plenty"],
    [/\n/g, "\r\n"],
    [/\n$/, ""],
    [/^.*$/s, JSON.stringify(save)],
  ];
  const spec = toPoint("Mission_Side_Fish", 0, { fog_mode: "clear" });
  const replies = dispatch(
    ...unknown.map(([from, to]) => ({ action: "edit", yaml: text.replace(from, to), spec })),
    { action: "identity", yaml: text.replace(/A4B5/, "") },
    { action: "edit", yaml: text, spec: toPoint("Mission: x", 0) },
  );
  for (const [index, reply] of replies.entries()) {
    assert.deepEqual([reply.ok, typeof reply.message, reply.yaml], [false, "string", undefined], `${index}`);
  }
  const shared = unknown.findIndex(([, to]) => to.includes("&"));
  assert.match(replies[shared]?.message ?? "", /^Another program wrote this save/);
  assert.deepEqual(dispatch({ action: "identity", yaml: text }), [{ ok: true, guid }]);
});
