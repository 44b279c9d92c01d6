/** What was said of the codes before is no word on those that the player has before him now. */

import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";
import { forgetPicked } from "./select_codes.ts";
import { bl4Output } from "./send_codes.ts";

const { bl4ListFold, bl4OpenCode } = elementGroup({
  bl4ListFold: "details",
  bl4OpenCode: "details",
});

let before: readonly unknown[] = [];

/** Deliveries keep theirs: they go on. */
export function forgetOldMessages(): void {
  const now = [activeBl4Entry()?.id, catalogState.bl4SelectedIds];
  if (now.every((part, at) => part === before[at])) return;
  before = now;
  for (const place of [bl4ListFold, bl4OpenCode]) forgetAnswersIn(place);
  setOutput(bl4Output, "");
  forgetPicked();
}
