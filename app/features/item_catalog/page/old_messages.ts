/** What was said of the codes before is no word on those that the player has before him now. */

import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { setLine, setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { activeBl4Entry, catalogState } from "./catalog_state.ts";
import { forgetPicked } from "./select_codes.ts";
import { bl4DeliveryStatus, bl4Output } from "./send_codes.ts";

const { bl4Delivery, bl4ListFold, bl4OpenCode } = elementGroup({
  bl4Delivery: "div",
  bl4ListFold: "details",
  bl4OpenCode: "details",
});

let before: readonly unknown[] = [];

/** Deliveries that are still under way keep theirs. */
export function forgetOldMessages(): void {
  const now = [activeBl4Entry()?.id, catalogState.bl4SelectedIds];
  if (now.every((part, at) => part === before[at])) return;
  before = now;
  for (const place of [bl4Delivery, bl4ListFold, bl4OpenCode]) forgetAnswersIn(place);
  if (!bl4DeliveryStatus.textContent) setLine(bl4DeliveryStatus, "Ready.");
  setOutput(bl4Output, "");
  forgetPicked();
}
