import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { reportHandlers } from "./report_operations.ts";

const folder = temporaryFolder();

const context = { sender: { id: 1 } };
const path = join(folder, "report.md");
const { saveReportFile } = reportHandlers(async () => path);

test("a report is saved as it is, up to its limit", async () => {
  const cases: [report: string, saved: string][] = [
    [" Zoë\r\n", " Zoë\r\n"],
    ["x".repeat(64_001), "x".repeat(64_000)],
    [`${"x".repeat(63_999)}😀`, "x".repeat(63_999)],
  ];
  for (const [report, saved] of cases) {
    assert.deepEqual(await saveReportFile(context, report), { ok: true, path, message: "Report saved." });
    assert.equal(readFileSync(path, "utf8"), saved);
  }
});

test("what is empty or not wanted is not saved", async () => {
  const never = reportHandlers(async () => assert.fail("There is nothing to save"));
  for (const report of [" \n\t", undefined]) {
    const reply = await never.saveReportFile(context, report as string);
    assert.deepEqual(reply, { ok: false, message: "Report is empty." });
  }
  const cancelled = await reportHandlers(async () => undefined).saveReportFile(context, "text");
  assert.deepEqual(cancelled, { ok: false, canceled: true, message: "Save cancelled." });
});
