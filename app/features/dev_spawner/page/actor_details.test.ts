import assert from "node:assert/strict";
import { test } from "node:test";
import { readActorCatalog } from "../shared/actor_index.ts";
import { detailsOf } from "./actor_details.ts";

const { devActor } = readActorCatalog({
  display_names: { Char_Queen: "Briar Queen" },
  actor_metadata: {
    Char_Queen: {
      reference_display_name: "Briar Queen",
      is_true_boss: true,
      dedicated_drop: { gun: "Thornwick", shield: "" },
      itempool_lists: ["One", "Two"],
    },
  },
  spawn_metadata: { IO_Crate: { label: "Crate" } },
})({});

const about = (key: string) => Object.fromEntries(detailsOf(devActor(key), "", true, undefined));

test("the details tell what is known, and leave out what is not", () => {
  const queen = about("Char_Queen");
  assert.equal(queen["Dedicated drop"], "gun: Thornwick");
  assert.equal(queen["Item pool lists"], "One, Two");
  assert.equal(queen["Boss metadata"], "True boss");
  for (const label of ["Loot reference name", "Parent actor", "IO spawn label", "My note"]) {
    assert.ok(!(label in queen), label);
  }
  const crate = about("IO_Crate");
  assert.deepEqual([crate["Display name"], crate["IO spawn label"]], ["IO_Crate", "Crate"]);
  assert.equal(crate["IO catalog command"], "");
});
