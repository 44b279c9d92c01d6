import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createCodeSubmission } from "./code_submission.ts";
import type { CardSources } from "./phone_submission.ts";

export function codeSubmission({ services }: HostCore, cards: CardSources) {
  const { handlers, ...submission } = createCodeSubmission(services.codeSite, cards);
  return { ...submission, handlers: [handlers] } satisfies HostFeature & typeof submission;
}
