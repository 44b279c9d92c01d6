/** What the code in the form is: its card, a picture of that as a file, and whether the code is right. */

import { type Kind, setLine, setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { LONGEST_SENT, serialValidationMessage } from "../../../shared/item_serial.ts";
import { bringItemCard } from "../../item_cards/page/index.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { formEls, readForm, setBookmarkValidation, validations } from "./item_form.ts";
import { listState } from "./list_state.ts";
import { bookmarkOutput } from "./send_items.ts";

const { bookmarkScreenshotBtn, bookmarkCardStatus, bookmarkCardHost } = elementGroup({
  bookmarkScreenshotBtn: "button",
  bookmarkCardStatus: "p",
  bookmarkCardHost: "div",
});

const tell = (text: string, kind: Kind = ""): void => setLine(bookmarkCardStatus, text, kind);

/** The code whose card is shown; empty for none. */
let shown = "";

export function clearBookmarkPreview(): void {
  shown = "";
  bookmarkCardHost.replaceChildren();
  bookmarkScreenshotBtn.disabled = true;
}

/** The card of a code that is still there stays. */
export function followCode(): void {
  if (readForm().serial !== shown) clearBookmarkPreview();
}

export function previewBookmarkCard() {
  clearBookmarkPreview();
  const { serial } = readForm();
  if (serial.length > LONGEST_SENT) {
    return tell(
      "This full code is saved, but exceeds the 8,192-character direct-delivery limit. Card preview is unavailable.",
      "warning",
    );
  }
  if (serialValidationMessage(serial)) return tell("Select one saved item to preview its card.", "warning");
  shown = serial;
  void bringItemCard(bookmarkCardHost, { serial });
  tell("Inventory item-card preview. The original item code remains in the box above.");
  bookmarkScreenshotBtn.disabled = false;
}

/** Nobody sees it in an editor that is folded away. */
export function previewItemInForm(): void {
  if (formEls.bookmarkEditor.open && listState.bookmarkActiveId) previewBookmarkCard();
}

export async function saveBookmarkScreenshot(): Promise<void> {
  if (!shown) return;
  bookmarkScreenshotBtn.disabled = true;
  try {
    const reply = await zorv.saveNativeCardScreenshot({ serial: shown });
    if (reply.ok) tell(`Screenshot saved: ${reply.path}`, "ok");
    else if (!("cancelled" in reply)) tell(reply.message || "Screenshot could not be saved.", "bad");
  } catch (error) {
    tell(messageOf(error), "bad");
  }
  bookmarkScreenshotBtn.disabled = !shown;
}

export async function validateBookmarkSerial(): Promise<boolean> {
  const { serial } = readForm();
  const problem = serialValidationMessage(serial);
  if (problem) return fail(problem);
  setBookmarkValidation("Validating serial locally...");
  const reply = await validations.wait(toolAnswer(zorv.validatorBasic(serial)));
  if (!reply) return false;
  const { ok, total, results, status, summary, message, output } = reply;
  const [first] = results ?? [];
  const verdict = (first?.status || status || "").toUpperCase();
  if (!ok || total !== 1 || verdict === "ERROR") {
    return fail(summary || message || output || "Serial validation failed.");
  }
  const told = summary || first?.message || `Validation complete: ${verdict || "serial parsed"}.`;
  if (verdict === "LEGIT") setBookmarkValidation(`Confirmed: ${told}`, "ok");
  else setBookmarkValidation(`Confirmed with warning: ${told}`, "warning");
  setOutput(bookmarkOutput, output || told);
  return true;
}

function fail(message: string): false {
  setBookmarkValidation(message, "bad");
  setOutput(bookmarkOutput, message);
  return false;
}
