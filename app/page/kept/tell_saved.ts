/** How it went with one of the user's files, in a feature's own line. */

import type { StoreWriteReply } from "../../shared/profile_stores.ts";
import { setLine, setTexts } from "../controls/lines.ts";

/** For a tick beside a preset, which changes nothing in it. */
export const NOT_AS_SHOWN = "The preset keeps its saved values, not those shown here.";

export const tellWithWarnings = (
  line: HTMLElement,
  texts: readonly string[],
  warnings: readonly string[],
): void => setTexts(line, [...texts, ...warnings], warnings.length ? "warning" : "ok");

/** `failure` is said where the reply gives no reason. */
export function tellSaved(
  line: HTMLElement,
  reply: StoreWriteReply<unknown>,
  texts: readonly string[],
  failure: string,
): void {
  if (reply.ok) tellWithWarnings(line, texts, reply.warnings);
  else setLine(line, reply.message || failure, "bad");
}
