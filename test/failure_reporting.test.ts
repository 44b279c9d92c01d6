import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { mkdir, utimes, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { after, before, test } from "node:test";
import { startPracticeGame } from "../practice/game.ts";
import { type ReportInbox, startReportInbox } from "../practice/services/report_inbox.ts";
import { type Home, homeIn, launch, newHome, startApplication } from "./application.ts";
import { openPage, pastWelcome, says } from "./page_steps.ts";
import { until } from "./until.ts";

let home: Home;
let inbox: ReportInbox;
before(async () => {
  home = await newHome();
  inbox = await startReportInbox();
  const documents = join(home.folder, "Documents");
  Object.assign(home.env, { ZORV_FAILURE_REPORTS_URL: inbox.address, ZORV_DOCUMENTS: documents });
});
after(() => inbox.stop());

/** The game has crashed half an hour ago, and the player has allowed reports before. */
async function crashGame(choice: object): Promise<void> {
  const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000);
  const allowed = { ...choice, enabledAt: ago(60).toISOString() };
  await writeFile(join(home.profile, "failure_reporting.json"), JSON.stringify(allowed));
  const crashes = "Documents/My Games/Borderlands 4/Saved/Crashes";
  const context = join(home.folder, crashes, "UECC-1/CrashContext.runtime-xml");
  await mkdir(dirname(context), { recursive: true });
  await writeFile(context, "<FGenericCrashContext/>");
  await utimes(context, ago(30), ago(30));
}

test("what the command line allowed is reported, until the page takes it back", async () => {
  const args = ["--set-failure-reporting=dumps"];
  assert.deepEqual(await launch(home, { args }).ended, { code: 0, output: "", errors: "" });
  const stored = JSON.parse(readFileSync(join(home.profile, "failure_reporting.json"), "utf8"));
  assert.deepEqual([stored.enabled, stored.includeDumps], [true, true]);
  await crashGame(stored);

  const game = await startPracticeGame({ endpointFile: home.endpointFile });
  const { page, close } = await startApplication(home);
  const fail = (action: string) =>
    page.evaluate(
      (action) => zorv.bridgeRequest({ method: "POST", path: "/action", payload: { action } }),
      action,
    );
  await fail("no_such_command");
  const session = await page.createCDPSession();
  session.send("Page.crash").catch(() => {});
  await until("the reports have arrived", () => inbox.reports.length === 3);
  const actions = inbox.reports.map((report) => ("action" in report ? report.action : report.kind));
  assert.deepEqual(actions.sort(), ["game_crash", "no_such_command", "renderer_process_gone"]);

  await page.waitForFunction(() => "state" in window);
  await pastWelcome(page);
  await openPage(page, "Help & Report an Issue");
  await page.waitForSelector("#failureReportingEnabled:checked");
  await page.waitForSelector("#failureReportingDumps:checked");
  await page.locator("summary ::-p-text(Automatic failure reports)").click();
  await page.locator("#failureReportingEnabled").click();
  await page.locator("#failureReportingSaveBtn").click();
  await says(page, "#failureReportingStatus", "Automatic reporting is off. Pending reports were removed.");
  await fail("another_one");
  await close();
  await game.stop();
  assert.equal(inbox.reports.length, 3);
});

test("a choice that can't be saved is said, and the command line's run fails", async () => {
  const file = join(home.folder, "no folder");
  await writeFile(file, "");
  const { code, errors } = await launch(homeIn(file), { args: ["--set-failure-reporting=logs"] }).ended;
  assert.equal(code, 2);
  assert.match(errors, /^\[ZORV\] Could not save optional reporting choice: .+\n$/);
});
