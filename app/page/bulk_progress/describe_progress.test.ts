import assert from "node:assert/strict";
import { test } from "node:test";
import type { BulkJobProgress } from "../../shared/bridge.ts";
import { describeCountedBulk } from "./describe_progress.ts";

/** As a changed mod may send it. */
const malformed = <T>(value: unknown) => value as T;

test("a job of many steps", () => {
  const cases: [title: string, BulkJobProgress, percent: number, meta: string][] = [
    ["Challenges", {}, 0, "ok 0 | fail 0"],
    ["Item Pools", {}, 0, ""],
    ["Challenges", { steps_total: 10, steps_done: 4 }, 40, "4/10 | ok 0 | fail 0"],
    ["Item Pools", { total: 3, steps_remaining: 2, players: 2 }, 33, "1/3 | 2 player(s)"],
    ["Item Pools", { total: 3, steps_remaining: 5, failed_count: 1 }, 0, "0/3 | ok 0 | fail 1"],
    ["Item Pools", malformed({ steps_total: "4", steps_done: "1", percent: "NaN" }), 25, "1/4"],
    ["Item Pools", { steps_total: 4, steps_done: 1, percent: -5 }, 0, "1/4"],
  ];
  for (const [title, progress, ...expected] of cases) {
    const { percent, meta } = describeCountedBulk(progress, title, "Bulk");
    assert.deepEqual([percent, meta], expected);
  }
  assert.equal(describeCountedBulk({ message: " " }, "Item Pools", "Bulk").message, "Bulk is running…");
});
