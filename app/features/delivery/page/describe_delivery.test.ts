import assert from "node:assert/strict";
import { test } from "node:test";
import type { DeliveryPlayer, SerialDeliveryProgress } from "../../../shared/bridge.ts";
import { describeDeliveryPlayer, describeSerialBulk, serialDeliveryMessage } from "./describe_delivery.ts";

/** As a changed mod may send it. */
const malformed = <T>(value: unknown) => value as T;

test("a delivery's message is the first one that says something", () => {
  const cases: [SerialDeliveryProgress | null, string][] = [
    [{ message: " Sending ", last_message: "Queued", last_error: "Full" }, "Sending"],
    [{ message: " ", last_message: "Queued", last_error: "Full" }, "Queued"],
    [{ last_error: "Full " }, "Full"],
    [malformed({ message: { text: "Sending" } }), ""],
    [malformed("Sending"), ""],
    [null, ""],
  ];
  for (const [progress, message] of cases) assert.equal(serialDeliveryMessage(progress), message);
});

test("a delivery's bar, label and meta line", () => {
  const cases: [SerialDeliveryProgress, percent: number, label: string, meta: string][] = [
    [{}, 0, "0%", "stage: active"],
    [{ percent: 150, stage: "settle" }, 100, "100%", "stage: settle"],
    [{ fraction: 0.25, label: "3 of 12" }, 25, "3 of 12", "stage: active"],
    [malformed({ percent: "41.6" }), 42, "42%", "stage: active"],
    [malformed({ percent: null, fraction: "x", total_chunks: {}, players: 7 }), 0, "0%", "stage: active"],
    [{ method: "direct", total_chunks: 4, current_chunk: 2 }, 0, "0%", "batch 2/4"],
    [{ total: 4, index: 0, scope: "all" }, 0, "0%", "all"],
    [{ scope: "all", next_delay_seconds: 0.05 }, 0, "0%", "all"],
    [
      {
        total: 4,
        index: 1,
        current_chunk_serials: 5,
        total_serials: 20,
        target_label: "All Players",
        wait_remaining: 0.06,
      },
      0,
      "0%",
      "package 1/4 | 5 serial(s) in current package | 20 serial(s) total | All Players | next step in 0.1s",
    ],
  ];
  for (const [progress, ...expected] of cases) {
    const { percent, label, meta } = describeSerialBulk(progress);
    assert.deepEqual([percent, label, meta], expected);
  }
});

test("an error of a delivery colours the message that goes on", () => {
  const { message, kind } = describeSerialBulk({ message: "Package 2 of 4", last_error: "Backpack full" });
  assert.deepEqual([message, kind], ["Package 2 of 4", "bad"]);
  assert.equal(describeSerialBulk({}).kind, "warning");
});

test("a player's row", () => {
  const cases: [DeliveryPlayer, name: string, text: string, sent: number, total: number][] = [
    [{ name: "Bob", total: 10, submitted: 4 }, "Bob", "4/10 — Sending", 4, 10],
    [{ name: "Bob", total: 0, submitted: 5 }, "Bob", "1/1 — Waiting for settlement", 1, 1],
    [{ name: "Bob", total: 2, submitted: 2, done: true }, "Bob", "2/2 — Submitted", 2, 2],
    [{ total: 2, submitted: 2, done: true, error: "Left" }, "Player", "2/2 — Stopped: Left", 2, 2],
    [malformed({ name: " ", total: "3", submitted: "-1" }), "Player", "0/3 — Sending", 0, 3],
  ];
  for (const [player, ...expected] of cases) {
    const { name, text, sent, total } = describeDeliveryPlayer(player);
    assert.deepEqual([name, text, sent, total], expected);
  }
  assert.equal(describeSerialBulk({ players: malformed([null, "Bob", {}]) }).players?.length, 1);
});
