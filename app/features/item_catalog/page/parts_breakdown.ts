/** What the open code is made of, as the item tools spell it out. */

import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import type { PartsBreakdownReply } from "../shared/code_catalog.ts";
import { activeBl4Entry } from "./catalog_state.ts";

/** Whoever looks at one code after the other holds up nothing else that needs the tools. */
const REST_MS = 180;

const { bl4BreakdownFold, bl4Breakdown } = elementGroup({
  bl4BreakdownFold: "details",
  bl4Breakdown: "textarea",
});

const answers = newestAnswers();
/** The code whose parts are shown, or on their way. */
let shown = "";
let parts: Promise<string | undefined> = Promise.resolve("");
let tellParts = (_?: string) => {};
let due: number | undefined;

/**
 * Of the open code, once they are there; empty where the tools find none. Whoever opens another one ends the wait, which
 * then gives undefined.
 */
export const partsOfOpenCode = (): Promise<string | undefined> => parts;

const wordsOf = ({ ok, breakdown, message }: PartsBreakdownReply): string => {
  if (ok) return breakdown || "No parts breakdown returned.";
  return message ? `Parts breakdown unavailable: ${message}` : "Parts breakdown unavailable.";
};

/** Only while somebody can see it. */
export function drawBreakdown(): void {
  const serial = (bl4BreakdownFold.open && activeBl4Entry()?.serial) || "";
  if (serial === shown) return;
  shown = serial;
  tellParts();
  parts = new Promise((resolve) => {
    tellParts = resolve;
  });
  answers.drop();
  clearTimeout(due);
  setTextValue(bl4Breakdown, serial && "Generating parts breakdown locally...");
  if (serial) due = window.setTimeout(load, REST_MS, serial);
}

async function load(serial: string): Promise<void> {
  const reply = await answers.wait(toolAnswer(zorv.bl4PartsBreakdown(serial)));
  if (!reply) return;
  setTextValue(bl4Breakdown, wordsOf(reply));
  tellParts((reply.ok && reply.breakdown) || "");
}

export function wireBreakdown(): void {
  bl4BreakdownFold.addEventListener("toggle", drawBreakdown);
}
