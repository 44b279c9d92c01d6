import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import { besideTheLists, readValidation } from "./validation.ts";

const rows: [reply: Parameters<typeof readValidation>[0], validator: string, text: string, kind: string][] = [
  [
    { ok: true, total: 1, results: [{ status: "LEGIT" }], summary: "Fine." },
    "PASS",
    "Confirmed: Fine.",
    "ok",
  ],
  [
    { ok: true, total: 1, results: [{ status: "error", message: "Odd." }] },
    "ERROR",
    "Confirmed format, validator returned Error: Odd.",
    "warning",
  ],
  [
    { ok: true, total: 1, status: "Illegal" },
    "FAIL",
    "Confirmed with warning: Validation complete: ILLEGAL.",
    "warning",
  ],
  [
    { ok: true, total: 2, status: "LEGIT" },
    "UNCHECKED",
    "Confirmed with warning: Local validator",
    "warning",
  ],
  [{ ok: false, message: "No Python." }, "UNCHECKED", "Confirmed with warning: Local validator", "warning"],
];

for (const [reply, validator, text, kind] of rows) {
  test(`${JSON.stringify(reply)} means ${validator}`, () => {
    const { brevane_validator, told } = readValidation(reply);
    assert.equal(brevane_validator, validator);
    assert.ok(told.text.startsWith(text), told.text);
    assert.equal(told.kind, kind);
  });
}

test("a check of the form alone makes nothing legit that a list calls modded; any other one counts whole", () => {
  const passed = { ok: true, total: 1, results: [{ status: "LEGIT" }] };
  const cases: [said: Parameters<typeof codeEntry>[0], validator: string][] = [
    [{ listing: "Modded", brevane_validator: "UNCHECKED" }, "UNCHECKED"],
    [{ classification: "modded", brevane_validator: "PASS" }, "PASS"],
    [{ brevane_validator: "FAIL" }, "FAIL"],
    [{ listing: "Legit", brevane_validator: "UNCHECKED" }, "PASS"],
  ];
  for (const [said, validator] of cases) {
    const validated = (reply: object) => besideTheLists({ ...passed, ...reply }, codeEntry(said));
    assert.equal(validated({ form_only: true }).brevane_validator, validator, JSON.stringify(said));
    assert.equal(validated({}).brevane_validator, "PASS", JSON.stringify(said));
  }
});
