/** Sends codes to the code site, where they wait for a developer's review. */

import { AnswerLost, askService } from "../../../host/services/ask_service.ts";
import { foreignJson } from "../../../host/services/foreign_json.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { codeSitePaths } from "../../item_catalog/shared/index.ts";
import { missingFrom, requirement } from "../shared/complete.ts";
import {
  type QebSubmission,
  type QebSubmitResult,
  SUBMITTED_TEXTS,
  type SubmittedTexts,
} from "../shared/submission.ts";
import { verdictOn } from "../shared/verdict.ts";
import { submittedImage } from "./submitted_image.ts";

const LISTINGS = ["Legit", "Modded"];

const refusal = (message: string): QebSubmitResult => ({ ok: false, message });

const textsOf = (submission: QebSubmission) =>
  Object.fromEntries(
    SUBMITTED_TEXTS.map((name) => [name, textOf(submission[name])]),
  ) as Required<SubmittedTexts>;

const LOST = "the site's answer has not arrived. It may have your code: look there before you send it again.";

const LARGEST_ANSWER = 1024 * 1024;

export function createCodeSender(site: string, withinMs = 30_000) {
  const endpoint = new URL(codeSitePaths.api, site).href;

  async function send(form: FormData): Promise<QebSubmitResult> {
    try {
      // A redirection would lose the form, or take it elsewhere.
      const { reply, body } = await askService(endpoint, {
        method: "POST",
        body: form,
        redirect: "manual",
        withinMs,
        largest: LARGEST_ANSWER,
      });
      return { ...readSiteReply(reply.status, new TextDecoder().decode(body)), endpoint };
    } catch (error) {
      const isUnconfirmed = error instanceof AnswerLost;
      const message = `QEB submission failed: ${isUnconfirmed ? LOST : messageOf(error)}`;
      return { ok: false, status: 0, endpoint, isUnconfirmed, message };
    }
  }

  /** One request a call, whatever happens. */
  return async (submission: QebSubmission): Promise<QebSubmitResult> => {
    const texts = textsOf(submission);
    const listing = LISTINGS.find((name) => name.toLowerCase() === texts.listing.toLowerCase());
    if (!listing) return refusal(requirement(["listing (Legit or Modded)"]));
    const hasImage = Boolean(textOf(submission.imagePath, submission.imageBase64));
    const missing = missingFrom(texts, hasImage);
    if (missing.length) return refusal(requirement(missing));

    const form = new FormData();
    const fields = { action: "submit", ...texts, listing, dlc: texts.dlc || "Base Game" };
    for (const [name, value] of Object.entries(fields)) if (value) form.append(name, value);
    try {
      form.append("image", await submittedImage(submission));
    } catch (error) {
      return refusal(messageOf(error));
    }
    return send(form);
  };
}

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
