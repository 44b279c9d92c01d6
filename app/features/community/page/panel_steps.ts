/** When the panel does what the player asks for, and where he reads why it failed. */

import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { messageOf } from "../../../shared/errors.ts";

type Step = () => unknown;

/** Below a button there may be no more than the edge of what scrolls. */
export function answer(line: HTMLElement, text: string, kind: Kind = ""): void {
  setLine(line, text, kind);
  // Once it is translated, and as long as it will be.
  requestAnimationFrame(() => line.scrollIntoView({ block: "nearest" }));
}

async function run(step: Step, line: HTMLElement): Promise<void> {
  try {
    await step();
  } catch (error) {
    answer(line, messageOf(error), "bad");
  }
}

const newest = new Map<"list" | "folder", Step>();
let last = Promise.resolve();

/** For whatever changes what is shown: one comes after the other, and of each kind that has to wait only the newest. */
export function showNext(what: "list" | "folder", line: HTMLElement, step: Step): Promise<void> {
  newest.set(what, step);
  last = last.then(() => (newest.get(what) === step ? run(step, line) : undefined));
  return last;
}

const underWay = new Set<string>();

/** For what goes out, and must go out once: another click for the same does nothing until it is done. */
export async function doOnce(what: string, line: HTMLElement, step: Step): Promise<void> {
  if (underWay.has(what)) return;
  underWay.add(what);
  await run(step, line);
  underWay.delete(what);
}
