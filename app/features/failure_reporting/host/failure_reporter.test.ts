/*
 * Runs the failure reporter against real files in a temporary folder, a local inbox in the role of
 * the report service, and a clock that moves when a test moves it. Reporters made from one start
 * call share a profile folder, so a second one behaves like the program after a restart: same
 * choice file and outbox, but none of the first one's memory. Several tests queue reports with a
 * reporter whose sends fail, then flush with one that reaches the inbox. Queueing a report already
 * starts a flush in the background, so tests await flush to know that sending is over.
 */
import assert from "node:assert/strict";
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type TestContext, test } from "node:test";
import { startReportInbox } from "../../../../practice/services/report_inbox.ts";
import { notOnWindows } from "../../../../test/not_on_windows.ts";
import { PATIENCE_MS } from "../../../../test/until.ts";
import { temporaryFor } from "../../../host/files/unfinished_writes.ts";
import type { FailureReport } from "../shared/failure_reporting.ts";
import { createFailureReporter } from "./failure_reporter.ts";

const LOGS = { enabled: true, includeDumps: false };
const DUMPS = { enabled: true, includeDumps: true };
const OFF = { enabled: false, includeDumps: false };
/** The browser's list of forbidden ports holds it, so nothing is ever sent there. */
const AWAY = "http://127.0.0.1:1";
const MINUTE = 60_000;
/** Whoever stops an upload does not wait for its end: here that comes too late. */
const BEFORE_ITS_END = { timeout: PATIENCE_MS };

const failure = (action: string, message = "No.") => ({ action, status: 200, message });

async function start(t: TestContext) {
  // Reports that fail say so each time, which would bury what the tests have to say.
  const written = t.mock.method(process.stderr, "write", () => true);
  const folder = mkdtempSync(join(tmpdir(), "failure-reporting-"));
  const inbox = await startReportInbox();
  t.after(async () => {
    await inbox.stop();
    rmSync(folder, { recursive: true });
  });
  const profile = join(folder, "profile");
  const savedRoot = join(folder, "Saved");
  const outbox = join(profile, "failure-report-outbox");
  // An object rather than a plain number, so that reporters, crash and the test all see the same
  // time after any of them has moved it.
  const clock = { now: Date.parse("2026-05-01T12:00:00Z") };
  // The outbox folder need not exist until something is kept, and that counts as empty here.
  const queued = () => (existsSync(outbox) ? readdirSync(outbox).sort() : []);

  return {
    profile,
    savedRoot,
    outbox,
    inbox,
    clock,
    queued,
    written,
    choiceFile: join(profile, "failure_reporting.json"),
    // Passing undefined keeps a default. The answer time is twice PATIENCE_MS, so a test under
    // BEFORE_ITS_END times out if an upload ends by its own time limit instead of being stopped.
    reporter: (service = inbox.address, sdkLogExcerpt = async () => "", answerMs = 2 * PATIENCE_MS) =>
      createFailureReporter({
        profile,
        savedRoot: async () => savedRoot,
        service,
        sdkLogExcerpt,
        answerMs,
        appVersion: "1.2",
        now: () => clock.now,
      }),
    // Reads the reports back from disk, so tests see what was really kept, after redaction and
    // after any dumps were stripped.
    queuedReports: () =>
      queued().map((name) => JSON.parse(readFileSync(join(outbox, name), "utf8")) as FailureReport),
    /** A crash a minute ago, and the clock goes on by two. */
    crash(name: string, { context = `<UserName>Bob</UserName>${name}`, dump = "memory" } = {}) {
      const path = join(savedRoot, "Crashes", name);
      // The crash ends up one minute behind the clock. That is more than the 15 seconds a crash
      // needs to settle, and it lies after a consent given just before this call.
      const time = new Date(clock.now + MINUTE);
      clock.now += 2 * MINUTE;
      mkdirSync(path, { recursive: true });
      writeFileSync(join(path, "CrashContext.runtime-xml"), context);
      writeFileSync(join(path, "UEMinidump.dmp"), dump);
      // The context file's time becomes the report's occurredAt. The folder is dated last, after
      // its files are written, because creating files in it would change its time again.
      for (const dated of [join(path, "CrashContext.runtime-xml"), path]) utimesSync(dated, time, time);
      return path;
    },
  };
}

const dumpsIn = (reports: readonly FailureReport[]) =>
  reports.map(({ files }) => files.some(({ kind }) => kind === "binary"));
/**
 * Crash reports have no action, so their kind takes its place in the list.
 */
const actionsIn = (reports: readonly FailureReport[]) =>
  reports.map((report) => ("action" in report ? report.action : report.kind));

test("nothing is kept before the user allows it; then a failure is sent, redacted", async (t) => {
  const { inbox, reporter, clock, profile, queued, crash } = await start(t);
  const { get, set, players, commandFailure, desktopFailure, scanGameCrashes, flush } = reporter(
    undefined,
    async () => "gave @Uabc to Cara",
  );
  players(["Bob", "Cara", "2"]);
  assert.deepEqual(await get(), { ...OFF, enabledAt: "" });
  // Dated one minute before the consent below, so the scan after consent must pass it over as
  // well. That is why the expected reports hold no crash.
  crash("early");
  await Promise.all([
    commandFailure(failure("early")),
    desktopFailure("early", ""),
    scanGameCrashes(),
    flush(),
  ]);
  // Not even the folder may appear: without consent, none of these calls writes anything.
  assert.ok(!existsSync(profile));

  const enabledAt = new Date(clock.now).toISOString();
  assert.deepEqual(await set(LOGS), { version: 1, ...LOGS, enabledAt });
  // Choosing the same again a minute later must keep the first enabledAt. A newer date would
  // discard reports from the time between, since sendQueued drops what happened before enabledAt.
  clock.now += MINUTE;
  await set(LOGS);
  assert.deepEqual(await get(), { ...LOGS, enabledAt });
  // The space in the action becomes an underscore. "2" was registered as a player name too, yet
  // the expected message keeps it: so short a name would blot out ordinary numbers.
  await commandFailure({ action: "give item", status: 500, message: 'No map "Vault" for "2|Bob".' });
  await flush();
  await desktopFailure("uncaughtException", "Error: no\n    at /home/bob/main.js:1:2");
  await scanGameCrashes();
  await flush();
  const common = { version: 1, appVersion: "1.2", occurredAt: new Date(clock.now).toISOString() };
  assert.deepEqual(inbox.reports, [
    {
      ...common,
      kind: "command_failure",
      action: "give_item",
      status: 500,
      message: 'No map "Vault" for "2|[redacted player]".',
      files: [{ name: "recent-sdk.log", kind: "text", text: "gave [redacted serial] to [redacted player]" }],
    },
    {
      ...common,
      kind: "desktop_failure",
      action: "uncaughtException",
      files: [],
      message: "Error: no\n    at /home/[redacted]/main.js:1:2",
    },
  ]);
  assert.deepEqual(queued(), []);
});

test("who joined and left before the start is named nowhere, though the log's end no longer says so", async (t) => {
  const { reporter, savedRoot, crash, queuedReports } = await start(t);
  const { set, playersNamed, commandFailure, desktopFailure, scanGameCrashes } = reporter(
    AWAY,
    async () => "Plovrin: Ganon X left the party",
  );
  // The 6000 lines of 14 bytes make 84,000 bytes, more than the 65,536 that go into a report. The
  // join line is thus outside the excerpt, while the search for names reads up to 16 MiB and still
  // finds it.
  const log = `LogNet: Join succeeded: Ganon X\n${"LogInit: more\n".repeat(6000)}Ganon X fell`;
  mkdirSync(join(savedRoot, "Logs"), { recursive: true });
  writeFileSync(join(savedRoot, "Logs", "game.log"), log);
  assert.deepEqual(await playersNamed(), ["Ganon X"]);

  await set(LOGS);
  await commandFailure(failure("give", "Ganon X left the party."));
  await desktopFailure("uncaughtException", "Error: Ganon X");
  crash("first", { context: "Ganon X" });
  await scanGameCrashes();
  const reports = queuedReports();
  assert.equal(reports.length, 3);
  assert.doesNotMatch(JSON.stringify(reports), /Ganon/);
});

test("a command that keeps failing is reported every ten minutes; twenty reports wait at most", async (t) => {
  const { reporter, clock, queuedReports } = await start(t);
  // The excerpt fails each time, which must cost no more than the attached file: the report is
  // still made.
  const { set, commandFailure, desktopFailure } = reporter(AWAY, () => Promise.reject(new Error("no log")));
  await set(LOGS);
  // Both calls run interleaved, but the signature is compared and stored without a wait in
  // between, so the second finds the first one's and stops.
  await Promise.all([commandFailure(failure("a")), commandFailure(failure("a"))]);
  // At 599,999 ms the repeat is still dropped, and at 600,000 it is reported. The dropped one does
  // not restart the period, or a command failing constantly would be reported once and not again.
  clock.now += 10 * MINUTE - 1;
  await commandFailure(failure("a"));
  assert.equal(queuedReports().length, 1);
  clock.now++;
  await commandFailure(failure("a"));
  await commandFailure(failure("a", "Another reason."));
  assert.equal(queuedReports().length, 3);

  // Desktop failures are not compared with the one before, so all 30 reach the outbox and its
  // limit of 20 shows.
  await Promise.all(Array.from({ length: 30 }, () => desktopFailure("b", "")));
  assert.equal(queuedReports().length, 20);
});

test("a service that fails loses nothing, and a large report holds up no other", async (t) => {
  const { inbox, reporter, outbox, queued, crash, written } = await start(t);
  const away = reporter(AWAY);
  await away.set(DUMPS);
  crash("one", { dump: "x".repeat(5000) });
  await away.scanGameCrashes();
  for (const action of ["a", "b", "c", "d", "e"]) await away.commandFailure(failure(action));
  // Each queued report has already started a flush that failed and wrote to stderr. Clearing those
  // calls makes the first one checked come from the flush below or a run still going.
  written.mock.resetCalls();
  await away.flush();
  assert.match(String(written.mock.calls[0]?.arguments[0]), /^\[ZORV\] Report outbox error: .*bad port.*\n$/);
  const broken = `${"0".repeat(36)}.json`;
  writeFileSync(join(outbox, broken), "{");

  const { flush } = reporter();
  await flush();
  const sent = actionsIn(inbox.reports);
  // The crash was queued first, yet its 5000-character dump makes it go last. The others are
  // sorted before comparing, so their order among themselves is left open.
  assert.deepEqual([...sent.slice(0, -1).sort(), sent.at(-1)], ["a", "b", "c", "d", "e", "game_crash"]);
  assert.deepEqual(queued(), [broken], "what can't be read stays");

  // An error status, a redirect and a broken connection must all count as not delivered. The
  // report stays queued, and the next flush delivers it once.
  for (const answer of [503, 307, "cut"] as const) {
    await away.commandFailure(failure(`${answer}`));
    await away.flush();
    const before = inbox.reports.length;
    void inbox.answerNext(answer);
    await flush();
    assert.equal(inbox.reports.length, before, `${answer}`);
    await flush();
    assert.equal(inbox.reports.length, before + 1, `${answer}`);
  }
});

test("a service that never answers is given up", async (t) => {
  const { inbox, reporter, queued } = await start(t);
  const { set, commandFailure, flush } = reporter(undefined, undefined, 1000);
  await set(LOGS);
  inbox.answerNext("silence");
  await commandFailure(failure("a"));
  // Once that is over, the report goes out again.
  await flush();
  assert.deepEqual([queued(), inbox.reports.length], [[], 1]);
});

test(
  "switching off stops the report on its way, and whatever was made before never leaves",
  BEFORE_ITS_END,
  async (t) => {
    const { inbox, reporter, clock, queued } = await start(t);
    let letGo = () => {};
    const held = new Promise<void>((resolve) => {
      letGo = resolve;
    });
    // Replaceable, so that the first two failures pass at once and a later one can be held in the
    // middle of being made.
    let excerpt = async () => "";
    const { get, set, commandFailure, flush } = reporter(undefined, () => excerpt());
    await set(LOGS);
    const heard = inbox.answerNext("silence");
    await commandFailure(failure("on its way"));
    await commandFailure(failure("waiting"));
    await heard;
    const asked = new Promise<void>((resolve) => {
      excerpt = async () => {
        resolve();
        await held;
        return "";
      };
    });
    const beingMade = commandFailure(failure("being made"));
    await asked;

    const beingWritten = commandFailure(failure("being written"));
    // Called in the same turn as the failure above, whose consent check is still waiting for the
    // choice file. The check looks at revoked after that wait, so it already finds the no.
    const off = set(OFF);
    await flush();
    await off;
    assert.deepEqual([await get(), queued()], [{ ...OFF, enabledAt: "" }, []]);

    // The held report carries the old time, and a report dated exactly at enabledAt would be sent.
    // This one millisecond makes it older than the new consent, so it is removed unsent.
    clock.now++;
    await set(LOGS);
    letGo();
    await Promise.all([beingMade, beingWritten]);
    await flush();
    assert.deepEqual([inbox.reports, queued()], [[], []]);
  },
);

test("of two choices at once the later one counts", async (t) => {
  const { inbox, reporter } = await start(t);
  const { get, set, commandFailure, flush } = reporter();
  // Each call takes a revision at once, and the stored choices are written one after another. Just
  // the call with the latest revision may lift the blocks, so an earlier yes can't undo a later
  // no.
  await Promise.all([set(LOGS), set(OFF), set(DUMPS)]);
  assert.equal((await get()).includeDumps, true);
  await commandFailure(failure("a"));
  await flush();
  await Promise.all([set(OFF), set(LOGS), set(OFF)]);
  assert.equal((await get()).enabled, false);
  await commandFailure(failure("b"));
  await flush();
  assert.deepEqual(actionsIn(inbox.reports), ["a"]);
});

test("dumps go only while they are allowed, and a withdrawn one never does", BEFORE_ITS_END, async (t) => {
  const { inbox, reporter, crash, choiceFile, queuedReports } = await start(t);
  const away = reporter(AWAY);
  await away.set(DUMPS);
  crash("one");
  await away.scanGameCrashes();
  assert.deepEqual(dumpsIn(queuedReports()), [true]);
  const allowed = readFileSync(choiceFile);
  await away.set(LOGS);
  assert.deepEqual(dumpsIn(queuedReports()), [false]);

  // The process ended between the two steps of a withdrawal.
  writeFileSync(choiceFile, allowed);
  crash("two");
  await reporter(AWAY).scanGameCrashes();
  writeFileSync(choiceFile, allowed.toString().replace('"includeDumps":true', '"includeDumps":false'));
  // The state a cut-off withdrawal leaves: the choice says no dumps, but one still lies in the
  // outbox. Allowing dumps again must strip it first, because that consent does not cover it.
  assert.deepEqual(dumpsIn(queuedReports()).sort(), [false, true]);
  const { set, scanGameCrashes, flush } = reporter();
  await set(DUMPS);
  assert.deepEqual(dumpsIn(queuedReports()), [false, false]);
  await flush();

  const heard = inbox.answerNext("silence");
  crash("three");
  await scanGameCrashes();
  await heard;
  // Stops the upload at once, as it carries a dump. The dump is then stripped before the second
  // choice is stored, so the report goes out again without it.
  const withdrawn = set(LOGS);
  await Promise.all([withdrawn, set(DUMPS)]);
  await flush();
  assert.deepEqual(dumpsIn(inbox.reports), [false, false, false]);
  crash("four");
  await scanGameCrashes();
  await flush();
  assert.deepEqual(dumpsIn(inbox.reports), [false, false, false, true]);
});

test("a withdrawal counts before it is written down", async (t) => {
  const { inbox, reporter, crash } = await start(t);
  const away = reporter(AWAY);
  await away.set(DUMPS);
  crash("one");
  await away.scanGameCrashes();
  const { set, flush } = reporter();
  const withoutDumps = set(LOGS);
  // The choice may not be on disk yet, so the file can still allow dumps. The block held in memory
  // has to keep this one back.
  await flush();
  await withoutDumps;
  assert.deepEqual(dumpsIn(inbox.reports), [false]);

  await away.commandFailure(failure("a"));
  // When the first choice is stored, it is no longer the latest. It therefore leaves revoked set,
  // and the flush between the two sends nothing.
  const [on, off] = [set(LOGS), set(OFF)];
  await on;
  await flush();
  await off;
  assert.equal(inbox.reports.length, 1);
});

test("a dump that was being read when dumps were withdrawn is left out, even if they are allowed again", async (t) => {
  const { reporter, crash, queuedReports } = await start(t);
  const { set, scanGameCrashes } = reporter(AWAY);
  for (let moment = 0; moment < 30; moment++) {
    await set(DUMPS);
    crash("one");
    const scanned = scanGameCrashes();
    // Waits one turn longer in each round, from 1 to 30, so that the withdrawal meets the scan at
    // different steps of its reading and queueing.
    for (let turn = 0; turn <= moment; turn++) await new Promise(setImmediate);
    await Promise.all([set(LOGS), set(DUMPS), scanned]);
    assert.deepEqual(dumpsIn(queuedReports()), [false], `after ${moment} turns`);
    // Empties the outbox for the next round. The crash written there under the same name has a
    // later time, which gives it a new id, so it counts as a new crash.
    await set(OFF);
  }
});

test("a crash is reported once, with what can be read and is no link", async (t) => {
  const { inbox, reporter, crash, savedRoot, clock } = await start(t);
  const { set, scanGameCrashes, flush } = reporter();
  const scan = async () => {
    // The scans run one after the other, and the second finds the id the first wrote down. Side by
    // side, both would report the crash.
    await Promise.all([scanGameCrashes(), scanGameCrashes()]);
    await flush();
    return inbox.reports.length;
  };
  crash("before consent");
  await set(DUMPS);
  assert.equal(await scan(), 0);

  const logs = join(savedRoot, "Logs");
  mkdirSync(logs);
  // The password line alone is longer than the 65,536 bytes read from the end, so the excerpt
  // begins inside it. None of that partial line may show up in the report, where its key would be
  // gone and the rest unrecognizable.
  writeFileSync(join(logs, "game.LOG"), `password=${"x".repeat(70_000)}\nUserId=5\nlast line`);
  symlinkSync(join(logs, "game.LOG"), join(logs, "newer.log"));
  const first = crash("first", { dump: "memory" });
  // Now the crash is zero seconds old. It is skipped without being written down as known, so the
  // scan a minute later still reports it.
  clock.now -= MINUTE;
  assert.equal(await scan(), 0, "the game may still be writing");
  clock.now += MINUTE;
  assert.equal(await scan(), 1);
  assert.deepEqual(inbox.reports[0], {
    version: 1,
    appVersion: "1.2",
    kind: "game_crash",
    occurredAt: new Date(clock.now - MINUTE).toISOString(),
    files: [
      { name: "CrashContext.runtime-xml", kind: "text", text: "<UserName>[redacted]</UserName>first" },
      { name: "recent-game.log", kind: "text", text: "UserId: [redacted]\nlast line" },
      { name: "UEMinidump.dmp", kind: "binary", base64: Buffer.from("memory").toString("base64") },
    ],
  });

  const second = crash("second", { dump: "x".repeat(20 * 1024 * 1024 + 1) });
  assert.equal(await scan(), 2);
  assert.deepEqual(dumpsIn(inbox.reports), [true, false], "a dump that is too large is left out");
  // The first crash is found again, but several ids are remembered, not just the last, so it is
  // not reported twice.
  rmSync(second, { recursive: true });
  assert.equal(await scan(), 2, "the first is the latest again");

  rmSync(join(crash("linked context"), "CrashContext.runtime-xml"));
  symlinkSync(
    join(first, "CrashContext.runtime-xml"),
    join(savedRoot, "Crashes", "linked context", "CrashContext.runtime-xml"),
  );
  assert.equal(await scan(), 2);
  crash("empty", { context: "" });
  assert.equal(await scan(), 2);
  // One byte over the limit for the description. As with the linked and the empty one, the scan
  // ends there and does not turn to an older crash.
  crash("large", { context: "x".repeat(256 * 1024 + 1) });
  assert.equal(await scan(), 2);
});

test("whatever is no clear yes in the choice file is a no", async (t) => {
  const { reporter, profile, choiceFile } = await start(t);
  const { get, set } = reporter();
  mkdirSync(profile);
  const enabledAt = "2026-01-02T03:04:05.000Z";
  const changed = new Date("2025-01-01T00:00:00Z");
  const no = { ...OFF, enabledAt: "" };
  // Just a literal true counts as a yes. Where a valid yes has no usable date, the file's
  // modification time serves as enabledAt, so older failures stay out.
  const cases: [text: string, expected: object][] = [
    [JSON.stringify({ version: 1, ...DUMPS, enabledAt }), { ...DUMPS, enabledAt }],
    [
      JSON.stringify({ version: 1, enabled: true, includeDumps: 1 }),
      { ...LOGS, enabledAt: changed.toISOString() },
    ],
    [
      JSON.stringify({ version: 1, ...LOGS, enabledAt: "once" }),
      { ...LOGS, enabledAt: changed.toISOString() },
    ],
    [JSON.stringify({ version: 2, ...DUMPS, enabledAt }), no],
    [JSON.stringify({ version: 1, enabled: "true", includeDumps: true }), no],
    ["null", no],
    ["{", no],
  ];
  for (const [text, expected] of cases) {
    writeFileSync(choiceFile, text);
    utimesSync(choiceFile, changed, changed);
    assert.deepEqual(await get(), expected, text);
  }
  // Callers may pass anything at run time. Null must give a no as well, without an error from
  // reading includeDumps on it.
  for (const wanted of [null, { enabled: 1, includeDumps: true }, { includeDumps: true }]) {
    assert.deepEqual(await set(wanted as never), { version: 1, ...no });
  }
});

test("a choice that can't be written down fails, unless it says no", async (t) => {
  const { reporter, choiceFile, queued } = await start(t);
  const away = reporter(AWAY);
  await away.set(LOGS);
  await away.commandFailure(failure("a"));
  // In the way of the file that is to take the old one's place.
  mkdirSync(temporaryFor(choiceFile));
  await assert.rejects(away.set(DUMPS), /EISDIR/);
  assert.equal((await away.set(OFF)).enabled, false);
  // A new reporter knows nothing of the withdrawal in memory, so this shows that the earlier yes
  // no longer counts on disk either.
  assert.equal((await reporter(AWAY).get()).enabled, false);
  await away.commandFailure(failure("b"));
  assert.deepEqual(queued(), []);
});

test("a choice in a linked file is a no, and can't be changed", { skip: notOnWindows.links }, async (t) => {
  const { reporter, profile, choiceFile } = await start(t);
  const away = reporter(AWAY);
  await away.set(LOGS);
  const elsewhere = join(profile, "elsewhere.json");
  renameSync(choiceFile, elsewhere);
  symlinkSync(elsewhere, choiceFile);
  await assert.rejects(away.set(OFF), /^Error: Reporting preference path is a link$/);
  // The linked file still says yes, but a choice reached through a link is not accepted.
  assert.equal((await away.get()).enabled, false);
});
