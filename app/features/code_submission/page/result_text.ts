/** How a submission went, in full. */

import { pretty } from "../../../page/controls/lines.ts";
import type { QebSubmission, QebSubmitResult } from "../shared/submission.ts";

export function resultText(
  result: QebSubmitResult,
  { name, imageName }: QebSubmission,
  now = new Date(),
): string {
  const { ok, endpoint, status, message, editUrl, published, data, rawText } = result;
  const lines = [
    `Item: ${name}`,
    `Submitted: ${now.toLocaleString()}`,
    `Endpoint: ${endpoint || "unknown"}`,
    `HTTP status: ${status ?? "unknown"}`,
    `Result: ${ok ? "success / accepted by endpoint" : "failed or rejected"}`,
    `Message: ${message || "No message returned."}`,
    imageName && `Image sent: ${imageName}`,
    editUrl && `Edit URL: ${editUrl}`,
    published !== undefined && `Published immediately: ${published ? "yes" : "no"}`,
  ];
  return [...lines.filter(Boolean), "", "Raw API response:", pretty(data ?? rawText ?? result)].join("\n");
}
