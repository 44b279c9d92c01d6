/** The practice report service: it keeps the failure reports that it gets, and tests tell it what to answer. */

import type { IncomingMessage } from "node:http";
import { json } from "node:stream/consumers";
import type { FailureReport } from "../../app/features/failure_reporting/shared/failure_reporting.ts";
import { isRecord } from "../../app/shared/plain_data.ts";
import { startLoopbackServer } from "./loopback_server.ts";

/** A status; no answer until the caller gives up; or the connection cut. */
type InboxAnswer = number | "silence" | "cut";

export type ReportInbox = Awaited<ReturnType<typeof startReportInbox>>;

const KINDS: readonly unknown[] = ["command_failure", "desktop_failure", "game_crash"];

function isFailureReport(value: unknown): value is FailureReport {
  if (!isRecord(value) || value.version !== 1 || !KINDS.includes(value.kind)) return false;
  const texts = ["appVersion", "occurredAt", ...(value.kind === "game_crash" ? [] : ["action", "message"])];
  const isFile = (file: unknown): boolean =>
    isRecord(file) && typeof file.name === "string" && typeof (file.text ?? file.base64) === "string";
  return (
    texts.every((name) => typeof value[name] === "string") &&
    !Number.isNaN(Date.parse(String(value.occurredAt))) &&
    (value.kind !== "command_failure" || typeof value.status === "number") &&
    Array.isArray(value.files) &&
    value.files.every(isFile)
  );
}

export async function startReportInbox(received: (report: FailureReport) => void = () => {}) {
  const reports: FailureReport[] = [];
  const script: { answer: InboxAnswer; used: () => void }[] = [];

  async function answerTo(request: IncomingMessage): Promise<InboxAnswer> {
    const report = await json(request).catch(() => undefined);
    const scripted = script.shift();
    scripted?.used();
    if (scripted) return scripted.answer;
    if (request.method !== "POST" || request.url !== "/v1/reports") return 404;
    if (!isFailureReport(report)) return 400;
    reports.push(report);
    received(report);
    return 202;
  }

  const server = await startLoopbackServer(async (request, response) => {
    const answer = await answerTo(request);
    if (answer === "cut") response.destroy();
    // A redirection leads back here, where it would be seen.
    else if (answer !== "silence") response.writeHead(answer, { Location: "/v1/reports" }).end();
  });

  return {
    ...server,
    /** What was taken, the oldest first. */
    reports: reports as readonly FailureReport[],
    /** Chooses the answer to the next request, whose report is not taken; settles when it has come. */
    answerNext: (answer: InboxAnswer) =>
      new Promise<void>((used) => {
        script.push({ answer, used });
      }),
  };
}
