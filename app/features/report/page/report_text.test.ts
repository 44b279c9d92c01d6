import assert from "node:assert/strict";
import { test } from "node:test";
import { cpuTime } from "../../../../test/cpu_time.ts";
import { gameLines, logLines, redactReportText, reportText, versionLines } from "./report_text.ts";

const EMPTY = {
  kind: "bug",
  title: "",
  description: "",
  steps: "",
  expected: "",
  actual: "",
  notes: "",
} as const;

test("a report has its sections in their order, also when nothing was written", () => {
  const lines = reportText(EMPTY).split("\n");
  assert.deepEqual(lines.slice(0, 8), [
    "# Bug report",
    "",
    "Type: Bug report",
    "",
    "",
    "",
    "## Description",
    "_Not provided._",
  ]);
  assert.match(reportText({ ...EMPTY, title: " Guns   don't\tfire " }), /^# Guns don't fire\n/);
  assert.match(reportText({ ...EMPTY, kind: "feature" }, "App version: 1.0.0"), /Diagnostics\n\nApp version/);
});

test("nothing that tells who has written it leaves with it", () => {
  const cases: [written: string, shared: string][] = [
    ["gave @Ugr$ZCm/&tH!t{K to me", "gave [redacted serial] to me"],
    [String.raw`D:\users\Zoë\game.log`, String.raw`C:\Users\[redacted]\game.log`],
    ["my password: hunter2 is asked for again", "my password: [redacted] is asked for again"],
    // As the French write it, and chats paste it.
    ["Password\u202F:\u00A0hunter2", "Password\u202F:\u00A0[redacted]"],
    [
      '{"password":"my \\"own\\"","slots":4} no password:\n\nGone',
      '{"password":"[redacted]","slots":4} no password:\n\nGone',
    ],
    ["User name: the old one, since 1.0.2.3", "User name: the old one, since 1.0.2.3"],
    ['{"name" : "Bob", "filename": "a"}', '{"name":"[redacted]", "filename": "a"}'],
    ['{"selected_player": ""}', '{"selected_player":"[redacted]"}'],
  ];
  for (const [written, shared] of cases) {
    assert.equal(redactReportText(written), shared);
    assert.equal(redactReportText(shared), shared, "done again");
    assert.ok(reportText({ ...EMPTY, description: written }).includes(shared));
  }
  assert.ok(reportText({ ...EMPTY, notes: "x".repeat(30_000) }).length === 24_000);
});

test("however much blank text stands in place of a password, the report is there at once", async () => {
  const time = await cpuTime(() => redactReportText(`password:${" ".repeat(65_536)}\n\n`));
  assert.ok(time < 500, `it takes ${time} ms`);
});

test("what could not be found out is said to be unknown", () => {
  assert.deepEqual(versionLines({ platform: "win32", packaged: true }, "").slice(4), [
    "Node.js: unknown",
    "Platform: win32",
    "Packaged: yes",
    "Current tab: unknown",
  ]);
  assert.deepEqual(gameLines({}).slice(0, 3), [
    "Bridge online: no",
    "Players loaded: 0",
    "Bridge queue: unknown",
  ]);
  const [, , log = ""] = logLines(`${"x".repeat(7000)} gave Bob an item`, ["Bob"]);
  assert.equal(log.length, 6000);
  assert.match(log, /gave \[redacted player\] an item$/);
});
