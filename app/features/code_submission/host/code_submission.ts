import { handlersOf } from "../../../host/operation_registry.ts";
import { submissionOperations } from "../shared/submission.ts";
import { type CardSources, prepareForPhone, submitFromPhone } from "./phone_submission.ts";
import { createCodeSender } from "./submit_code.ts";

/** `site` is the code site's address. */
export function createCodeSubmission(site: string, cards: CardSources) {
  const submitQebCode = createCodeSender(site);
  const submitQeb = submitFromPhone(submitQebCode);
  return {
    /** For the phone's gateway, as is the next one. */
    prepareQeb: prepareForPhone(cards),
    submitQeb,
    handlers: handlersOf(submissionOperations, {
      submitQebCode: {
        page: (_context, submission) => submitQebCode(submission),
        phone: (_context, submission) => submitQeb(submission),
      },
    }),
  };
}
