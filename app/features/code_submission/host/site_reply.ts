/** What the code site's answer means. */

import { foreignJson } from "../../../host/services/foreign_json.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { QebSubmitResult } from "../shared/submission.ts";

/** An error page is all message. */
function parse(text: string): unknown {
  if (!text) return {};
  const reply = foreignJson(text);
  return reply === undefined ? { message: text } : reply;
}

/** Only a clear yes counts as one: whoever sends a code again, because nothing was said, may send it twice. */
export function readSiteReply(status: number, rawText: string): QebSubmitResult {
  const data = parse(rawText);
  const { success, ok, message, editUrl, published } = recordOf(data);
  const says = (answer: boolean): boolean => success === answer || ok === answer;
  const mayBeTaken = status >= 200 && status < 300 && !says(false);
  const isAccepted = mayBeTaken && says(true);
  return {
    ok: isAccepted,
    status,
    isUnconfirmed: mayBeTaken && !isAccepted,
    data,
    rawText,
    editUrl: textOf(editUrl),
    published: Boolean(published),
    message: textOf(message) || unexplained(status, mayBeTaken, isAccepted),
  };
}

function unexplained(status: number, mayBeTaken: boolean, isAccepted: boolean): string {
  if (isAccepted) return "Submitted to QEB pending review.";
  if (!mayBeTaken) return `QEB submission failed with HTTP ${status}.`;
  return "QEB did not confirm acceptance. Review the response before retrying to avoid a duplicate submission.";
}
