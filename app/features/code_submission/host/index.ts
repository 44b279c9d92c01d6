import type { HostFeature } from "../../../host/host_feature.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { submissionOperations } from "../shared/submission.ts";
import { type CardSources, prepareForPhone, submitFromPhone } from "./phone_submission.ts";
import { createCodeSender } from "./submit_code.ts";

export function codeSubmission({ services }: { services: { codeSite: string } }, cards: CardSources) {
  const submitQebCode = createCodeSender(services.codeSite);
  const submitQeb = submitFromPhone(submitQebCode);
  return {
    /** For the phone's gateway, as is the next one. */
    prepareQeb: prepareForPhone(cards),
    submitQeb,
    handlers: [
      handlersOf(submissionOperations, {
        submitQebCode: {
          page: (_context, submission) => submitQebCode(submission),
          phone: (_context, submission) => submitQeb(submission),
        },
      }),
    ],
  } satisfies HostFeature & Record<string, unknown>;
}
