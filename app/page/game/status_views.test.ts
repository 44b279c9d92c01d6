import assert from "node:assert/strict";
import { test } from "node:test";
import { drawStatus, type StatusView } from "./status_views.ts";

const online = (players: string[]) => ({
  ok: true,
  players: players.map((name, index) => ({ index, name })),
});

test("a view draws what changed, is emptied once when the game goes, and draws again when it is back", () => {
  const seen: string[] = [];
  let isBehind = false;
  const party: StatusView = {
    name: "test party",
    part: ({ players }) => players,
    isBehind: () => isBehind,
    show: ({ players = [] }) => seen.push(players.map(({ name }) => name).join()),
    clear: () => seen.push("-"),
  };
  const always: StatusView = { name: "test clock", show: () => seen.push("tick") };
  const statuses = [online(["Alice"]), online(["Alice"]), null, null, online(["Alice"]), online(["Bob"])];
  for (const status of statuses) drawStatus([party, always], status);
  assert.deepEqual(seen, ["Alice", "tick", "tick", "-", "Alice", "tick", "Bob", "tick"]);

  isBehind = true;
  drawStatus([party], online(["Bob"]));
  assert.equal(seen.at(-1), "Bob");
  assert.equal(seen.length, 9);
});

test("a view that fails keeps the news from no other, and gets the same status again", (context) => {
  const told = context.mock.method(console, "error", () => {});
  let tries = 0;
  const fails = (): never => {
    tries++;
    throw new Error("broken view");
  };
  let shown = 0;
  const views = [
    { name: "test failure", part: () => "the same", show: fails, clear: fails },
    { name: "test next", show: () => void shown++, clear: () => void shown++ },
  ];
  drawStatus(views, online([]));
  drawStatus(views, online([]));
  drawStatus(views, null);
  assert.deepEqual([tries, shown, told.mock.callCount()], [3, 3, 3]);
});
