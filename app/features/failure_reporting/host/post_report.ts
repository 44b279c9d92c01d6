import { askService } from "../../../host/services/ask_service.ts";
import type { FailureReport } from "../shared/failure_reporting.ts";

const LARGEST_ANSWER = 64 * 1024;

/** Fails unless the service has taken the report in time; `stop` ends it at once. */
export async function postReport(
  service: string,
  report: FailureReport,
  withinMs: number,
  stop: AbortSignal,
): Promise<void> {
  const { reply } = await askService(new URL("/v1/reports", service).href, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(report),
    redirect: "error",
    withinMs,
    largest: LARGEST_ANSWER,
    stop,
  });
  if (!reply.ok) throw new Error(`Report inbox returned ${reply.status}`);
}
