import type { QebSubmitResult } from "./submission.ts";

/** What has become of a submission, for when the site itself says nothing that a player could read. */
export function verdictOn({ ok, isUnconfirmed, status }: Omit<QebSubmitResult, "message">): string {
  if (ok) return "Submitted to QEB pending review.";
  return isUnconfirmed
    ? "QEB did not confirm acceptance. Review the response before retrying to avoid a duplicate submission."
    : `QEB submission failed with HTTP ${status}.`;
}
