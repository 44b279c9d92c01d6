import assert from "node:assert/strict";
import { test } from "node:test";
import { load } from "js-yaml";
import { type CharacterSave, textOfSave } from "../../../../../practice/character_save.ts";
import type { SaveChanges, SavePath } from "../../shared/editor_api.ts";
import { changedSave } from "./changed_save.ts";

const [a, b, c, d] = ["@Ugr$ZCm/", "@Ugd_t@", "@Ugb)Kv", "@Ugct)%"] as const;

const BACKPACK: SavePath = ["state", "inventory", "items", "backpack"];
const WORN: SavePath = ["state", "inventory", "equipped_inventory", "equipped"];

const inSlots = (codes: readonly string[], first = 0) =>
  Object.fromEntries(codes.map((serial, slot) => [`slot_${first + slot}`, { serial }]));

const saveWith = (level: number, name: string, backpack: object, worn: object): string => {
  const save: CharacterSave = {
    state: {
      char_guid: "0A1B2C3D4E5F60718293A4B5C6D7E8F9",
      char_name: name,
      experience: [
        { type: "Character", level },
        { type: "Specialization", level: 3 },
      ],
      inventory: { items: { backpack }, equipped_inventory: { equipped: worn } },
      lostloot: { items: inSlots([a]) },
    },
    missions: { tracked: "", records: {}, world_state: { EmberCoast_P: ["serial: no item"] } },
    map_fog: { EmberCoast_P: "00f3" },
  };
  return textOfSave(save);
};

test("a save has just the changes in it, as if the game had written them", () => {
  const before = saveWith(50, "Al: ice", inSlots([a, b, b]), inSlots([c]));
  const taken = (path: SavePath, slot: number, was: string) => ({
    path,
    slot: `slot_${slot}`,
    was,
    code: null,
  });
  const cases: [changes: SaveChanges, after: string][] = [
    [{}, before],
    [
      { name: "It's: Zoë", levels: [{ type: "Character", level: 7 }] },
      saveWith(7, "It's: Zoë", inSlots([a, b, b]), inSlots([c])),
    ],
    [
      {
        items: [{ path: BACKPACK, slot: "slot_2", was: b, code: d }, taken(BACKPACK, 0, a)],
        added: [
          { path: BACKPACK, code: c },
          { path: BACKPACK, code: c },
        ],
      },
      saveWith(50, "Al: ice", inSlots([b, d, c, c], 1), inSlots([c])),
    ],
    // The game has moved it since the player saw it.
    [
      { items: [{ path: BACKPACK, slot: "slot_9", was: a, code: c }] },
      saveWith(50, "Al: ice", inSlots([c, b, b]), inSlots([c])),
    ],
    [{ items: [taken(WORN, 0, c)] }, saveWith(50, "Al: ice", inSlots([a, b, b]), {})],
  ];
  for (const [changes, after] of cases) assert.equal(changedSave(before, changes), after);
  const filled = changedSave(saveWith(50, "Alice", {}, {}), { added: [{ path: BACKPACK, code: a }] });
  assert.equal(filled, saveWith(50, "Alice", inSlots([a]), {}));
});

test("other ways to write the same are kept", () => {
  const text = `\ufeffstate: # mine
  char_name: "Zo\\xeb"
  experience:
  - level: 50
    type: Character
  inventory:
      items:
          backpack:
              slot_0:
                  flags: 1
                  marks:
                    - one
                    - two
                  serial: "${a}"
              slot_1: null
      equipped:
        slot_0:
        - serial: '${b}'
          flags: 513
        slot_1:
  note: |
    serial: '${a}'
`;
  const hidden = text.replace(`serial: '${a}'`, "serial: none");
  const equipped = ["state", "inventory", "equipped"];
  const changes: SaveChanges = {
    levels: [{ type: "Character", level: 51 }],
    items: [
      { path: BACKPACK, slot: "slot_0", was: a, code: c },
      { path: equipped, slot: "slot_0", was: b, code: null },
    ],
    added: [{ path: BACKPACK, code: d }],
  };
  const expected = load(hidden) as { state: Record<string, unknown> };
  Object.assign(expected.state, {
    experience: [{ level: 51, type: "Character" }],
    inventory: {
      items: {
        backpack: {
          slot_0: { flags: 1, marks: ["one", "two"], serial: c },
          slot_1: null,
          slot_2: { serial: d },
        },
      },
      equipped: { slot_1: null },
    },
  });
  const after = changedSave(hidden, changes);
  assert.deepEqual(load(after), expected);
  assert.equal(changedSave(hidden.replaceAll("\n", "\r\n"), changes), after.replaceAll("\n", "\r\n"));
  // Whoever hides a code in a text of several lines may have hidden more.
  assert.throws(() => changedSave(text, changes), /form that is not known here/);
});

test("what another program has written once for several places stays as it is, and all else can be changed", () => {
  const text = `state:
  experience:
  - &id001
    level: 50
    type: Character
  inventory:
    equipped: &id004
      slot_0:
        serial: '${c}'
    items:
      backpack:
        slot_0: &id002
          serial: '${a}'
        slot_1: *id002
        slot_2:
          marks: &id003
          - one
          serial: '${b}'
        slot_3:
          marks: *id003
          serial: '${c}'
  lostloot: *id004
  more:
  - *id001
`;
  const at = (slot: number, was: string, code: string | null): SaveChanges => ({
    items: [{ path: BACKPACK, slot: `slot_${slot}`, was, code }],
  });
  const equipped = ["state", "inventory", "equipped"];
  const refused: SaveChanges[] = [
    at(0, a, null),
    at(0, a, d),
    at(2, b, null),
    { items: [{ path: equipped, slot: "slot_0", was: c, code: d }] },
    { added: [{ path: equipped, code: d }] },
  ];
  for (const changes of refused) {
    assert.throws(() => changedSave(text, changes), /Another program wrote this save/);
  }

  const { state } = load(text) as { state: { inventory: { items: { backpack: Record<string, object> } } } };
  const { backpack } = state.inventory.items;
  const allowed: [changes: SaveChanges, slots: object][] = [
    [at(2, b, d), { slot_2: { marks: ["one"], serial: d } }],
    [at(3, c, null), { slot_3: undefined }],
    [{ added: [{ path: BACKPACK, code: d }] }, { slot_4: { serial: d } }],
  ];
  for (const [changes, slots] of allowed) {
    const after = load(changedSave(text, changes)) as { state: typeof state };
    const expected = Object.entries({ ...backpack, ...slots }).filter(([, slot]) => slot);
    state.inventory.items.backpack = Object.fromEntries(expected);
    assert.deepEqual(after.state, state);
  }
});

test("what can't be done leaves no save behind", () => {
  const before = saveWith(50, "Alice", inSlots([a]), inSlots([b]));
  const cases: [text: string, changes: SaveChanges, reason: RegExp][] = [
    [before, { items: [{ path: BACKPACK, slot: "slot_0", was: b, code: c }] }, /no longer there/],
    [
      before,
      { items: [{ path: BACKPACK, slot: "slot_0", was: a, code: "@Uno code" }] },
      /form that is not known/,
    ],
    [before, { added: [{ path: ["state", "lostloot"], code: a }] }, /no such list/],
    [before, { levels: [{ type: "Vault", level: 3 }] }, /no level of the kind Vault/],
    [before, { name: "Alice\nstate: {}" }, /can't have this name/],
    [
      `state: {inventory: {items: {backpack: {slot_0: {serial: '${a}'}}}}}\n`,
      {},
      /form that is not known here/,
    ],
    [`serial: '${a}'\n`, {}, /form that is not known here/],
  ];
  for (const [text, changes, reason] of cases) assert.throws(() => changedSave(text, changes), reason);
});

test("a save takes no longer than its size demands, whatever fills it", () => {
  const before = saveWith(50, "Alice", inSlots([a]), {});
  const fillings = [
    "  - 12345\n",
    "serial:",
    "serial:\n",
    " ",
    "\n",
    "a: b   ",
    "level: 1\n",
    "- ",
    "a: &b\n",
  ];
  const changes: SaveChanges = { items: [{ path: BACKPACK, slot: "slot_0", was: a, code: b }] };
  for (const filling of fillings) {
    const large = `${before}more:\n${filling.repeat(700_000 / filling.length)}\n`;
    assert.equal(
      changedSave(large, changes),
      large.replace(a, () => b),
    );
  }
});
