/** What the code site's answer means. */

import { foreignJson } from "../../../host/services/foreign_json.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import type { QebSubmitResult } from "../shared/submission.ts";
import { verdictOn } from "../shared/verdict.ts";

/** An error page is all message. */
function parse(text: string): unknown {
  if (!text) return {};
  const reply = foreignJson(text);
  return reply === undefined ? { message: text } : reply;
}

/** Only a clear yes counts as one: whoever sends a code again, because nothing was said, may send it twice. */
export function readSiteReply(status: number, rawText: string): QebSubmitResult {
  const data = parse(rawText);
  const { message, editUrl, published, ...reply } = recordOf(data);
  const says = (answer: boolean): boolean => reply.success === answer || reply.ok === answer;
  const mayBeTaken = status >= 200 && status < 300 && !says(false);
  const ok = mayBeTaken && says(true);
  const verdict = { ok, status, isUnconfirmed: mayBeTaken && !ok };
  return {
    ...verdict,
    data,
    rawText,
    editUrl: textOf(editUrl),
    published: Boolean(published),
    message: textOf(message) || verdictOn(verdict),
  };
}
