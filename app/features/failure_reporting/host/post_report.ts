import type { FailureReport } from "../shared/failure_reporting.ts";

const TIME_LIMIT_MS = 10_000;

/** Fails unless the service has taken the report; `stop` ends it at once. */
export async function postReport(
  service: string,
  report: FailureReport,
  stop: AbortController,
): Promise<void> {
  const outOfTime = () => stop.abort(new Error("The report inbox did not answer in time"));
  const timer = setTimeout(outOfTime, TIME_LIMIT_MS);
  try {
    const reply = await fetch(new URL("/v1/reports", service), {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(report),
      redirect: "error",
      signal: stop.signal,
    });
    // Nobody reads it, and it would keep the connection.
    await reply.body?.cancel();
    if (!reply.ok) throw new Error(`Report inbox returned ${reply.status}`);
  } finally {
    clearTimeout(timer);
  }
}
