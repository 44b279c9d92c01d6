import { join } from "node:path";
import type { CommandFailure } from "../../../host/bridge/bridge_requests.ts";
import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { log } from "../../../host/log.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type {
  Failure,
  FailureReport,
  FailureReportingChoice,
  FailureReportingPrefs,
} from "../shared/failure_reporting.ts";
import { redact } from "../shared/redaction.ts";
import { collect, playersInLog } from "./crash_bundle.ts";
import { createOutbox, hasDump, postReport, withoutDumps } from "./outbox.ts";
import { readPlainFile } from "./plain_files.ts";
import { preferences, setPreferences } from "./preferences.ts";

const SAME_FAILURE_MS = 10 * 60_000;
/** Until then the game may still be writing its files. */
const CRASH_SETTLES_MS = 15_000;
const KNOWN_CRASHES = 20;
const MAX_KNOWN_BYTES = 64 * 1024;
const MAX_EXCERPT = 65_536;

interface FailureReporterOptions {
  profile: string;
  appVersion: string;
  /** Holds the game's crashes and logs. */
  savedRoot(): Promise<string>;
  sdkLogExcerpt(): Promise<string>;
  /** The report service's address. */
  service: string;
  /** How long it may take for one report. */
  answerMs?: number;
  now?: () => number;
}

export type FailureReporter = ReturnType<typeof createFailureReporter>;

/**
 * Reports failures to the maker, if the user allows it, and only what happened since. All but `get` and `set` may be
 * called without waiting: they never fail.
 */
export function createFailureReporter(options: FailureReporterOptions) {
  const { profile, appVersion, savedRoot, sdkLogExcerpt, service } = options;
  const { answerMs = 10_000, now = Date.now } = options;
  const choicePath = join(profile, "failure_reporting.json");
  const knownCrashesPath = join(profile, "failure-report-last-crash.txt");
  const outbox = createOutbox(join(profile, "failure-report-outbox"));

  // What the user withdraws counts from that moment on, not only once it is written down.
  let revoked = false;
  let dumpsBlocked = false;
  /** Tells a dump that was read before a withdrawal, even if dumps have been allowed again since. */
  let dumpRevision = 0;
  let choiceRevision = 0;
  let upload: { stop: AbortController; withDump: boolean } | undefined;

  /** Whom the game has named since we started. */
  const players = new Set<string>();
  /** Also those who had left before. */
  async function playersNamed(): Promise<string[]> {
    const inLog = savedRoot().then(playersInLog);
    return [...players, ...(await inLog.catch(() => []))];
  }

  let lastFailure = { signature: "", time: 0 };
  let flushing: Promise<void> | undefined;
  let flushAgain = false;

  async function consent(): Promise<FailureReportingPrefs | undefined> {
    const choice = await preferences(choicePath);
    return choice.enabled && !revoked ? choice : undefined;
  }

  const asAllowed = (
    report: FailureReport,
    choice: FailureReportingPrefs,
    revision: number,
  ): FailureReport =>
    choice.includeDumps && !dumpsBlocked && revision === dumpRevision ? report : withoutDumps(report);

  async function guarded(step: () => Promise<unknown>): Promise<void> {
    try {
      await step();
    } catch (error) {
      log(`Report outbox error: ${messageOf(error)}`, "[ZORV]");
    }
  }

  async function enqueue(failure: Failure, revision = dumpRevision): Promise<boolean> {
    const queued = await queueSettingsWrite(outbox.folder, async () => {
      const choice = await consent();
      if (!choice) return false;
      return outbox.add(asAllowed({ version: 1, appVersion, ...failure }, choice, revision));
    });
    if (queued) void flush();
    return queued;
  }

  async function send(report: FailureReport, choice: FailureReportingPrefs, revision: number): Promise<void> {
    // From here to the request nothing may wait: a withdrawal must find the upload, or be found by it.
    if (revoked) throw new Error("Reporting was turned off");
    const allowed = asAllowed(report, choice, revision);
    const stop = new AbortController();
    upload = { stop, withDump: hasDump(allowed) };
    try {
      await postReport(service, allowed, answerMs, stop.signal);
    } finally {
      upload = undefined;
    }
  }

  /** The first failure ends it: the service is away, most likely. What is left waits for the next time. */
  async function sendQueued(): Promise<void> {
    for (const name of await outbox.names()) {
      const revision = dumpRevision;
      const report = await outbox.read(name);
      const choice = await consent();
      if (!choice) return;
      if (!report) continue;
      const sinceConsent = Date.parse(report.occurredAt) >= Date.parse(choice.enabledAt);
      if (sinceConsent) await send(report, choice, revision);
      await queueSettingsWrite(outbox.folder, () => outbox.remove(name));
    }
  }

  /** Whoever asks during a run gets one more run after it. */
  function flush(): Promise<void> {
    flushAgain = true;
    flushing ??= (async () => {
      while (flushAgain) {
        flushAgain = false;
        await guarded(sendQueued);
      }
      flushing = undefined;
    })();
    return flushing;
  }

  async function reportNewCrash(): Promise<void> {
    const revision = dumpRevision;
    const choice = await consent();
    if (!choice) return;
    const crash = await collect(await savedRoot(), playersNamed);
    const time = crash?.occurredAt.getTime() ?? 0;
    if (!crash || now() - time < CRASH_SETTLES_MS || time < Date.parse(choice.enabledAt)) return;

    // Not the last one alone: an earlier crash is the latest again once the player deletes the folders after it.
    const file = await readPlainFile(knownCrashesPath, MAX_KNOWN_BYTES);
    const known = file?.bytes.toString().split("\n") ?? [];
    if (known.includes(crash.id)) return;
    const files = await crash.files(choice.includeDumps && !dumpsBlocked);
    const queued = await enqueue(
      { kind: "game_crash", occurredAt: crash.occurredAt.toISOString(), files },
      revision,
    );
    if (queued)
      await writeFileWhole(knownCrashesPath, [crash.id, ...known].slice(0, KNOWN_CRASHES).join("\n"));
  }

  return {
    get: () => preferences(choicePath),

    async set(wanted: FailureReportingChoice): Promise<FailureReportingPrefs> {
      const enabled = recordOf(wanted).enabled === true;
      const includeDumps = enabled && wanted.includeDumps === true;
      const revision = ++choiceRevision;
      if (!enabled) {
        revoked = true;
        upload?.stop.abort(new Error("Reporting was turned off"));
      }
      if (!includeDumps) {
        dumpsBlocked = true;
        dumpRevision++;
        if (upload?.withDump) upload.stop.abort(new Error("Crash dumps were turned off"));
      }

      const stored = await queueSettingsWrite(outbox.folder, async () => {
        // An earlier withdrawal may have been cut short; its dumps must not go now.
        if (includeDumps && !(await preferences(choicePath)).includeDumps) await outbox.stripDumps();
        try {
          return await setPreferences(choicePath, { enabled, includeDumps }, new Date(now()));
        } finally {
          // Even if the choice can't be kept: it was made.
          if (!enabled) await outbox.empty();
          else if (!includeDumps) await outbox.stripDumps();
        }
      });
      if (revision === choiceRevision) {
        revoked = !stored.enabled;
        dumpsBlocked = !stored.includeDumps;
      }
      return stored;
    },

    players(names: string[]): void {
      for (const name of names) players.add(name);
    },

    playersNamed,

    commandFailure: ({ action, status, message }: CommandFailure): Promise<void> =>
      guarded(async () => {
        const time = now();
        if (!(await consent())) return;
        const failure = {
          action: (action || "unknown").replace(/[^\w.:-]/g, "_").slice(0, 80),
          status,
          message: redact(message || "Command failed", await playersNamed()).slice(0, 2048),
        };
        const signature = Object.values(failure).join(":");
        if (signature === lastFailure.signature && time - lastFailure.time < SAME_FAILURE_MS) return;
        lastFailure = { signature, time };

        const lines = await sdkLogExcerpt().catch(() => "");
        const excerpt = redact(lines, await playersNamed()).slice(-MAX_EXCERPT);
        await enqueue({
          kind: "command_failure",
          occurredAt: new Date(time).toISOString(),
          ...failure,
          files: excerpt ? [{ name: "recent-sdk.log", kind: "text", text: excerpt }] : [],
        });
      }),

    /** The text is the error's stack, where it has one. */
    desktopFailure: (kind: string, text: string): Promise<void> =>
      guarded(async () => {
        const occurredAt = new Date(now()).toISOString();
        await enqueue({
          kind: "desktop_failure",
          occurredAt,
          action: kind.slice(0, 80),
          message: redact(text, await playersNamed()).slice(0, 8192),
          files: [],
        });
      }),

    /** One scan at a time, or two would report the same crash. */
    scanGameCrashes: (): Promise<void> => guarded(() => queueSettingsWrite(knownCrashesPath, reportNewCrash)),

    flush,
  };
}
