import { numberOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { TutorialCopy } from "./data_catalogs.ts";

interface TourWords {
  title: string;
  body: string;
}

/** What the product was called in older copies. */
const RENAMED: Readonly<Record<string, string>> = { "Welcome to ZORV": "Welcome to Brassfern" };

/** Puts other words into the steps of tours, by the tour's id, and gives their number. Nothing else is ever taken. */
export function applyTutorialCopyOverlay(
  tours: Readonly<Record<string, TourWords[]>>,
  copy: Pick<TutorialCopy, "tours">,
): number {
  let applied = 0;
  for (const [name, patches] of Object.entries(copy.tours)) {
    const id = name.replace(/^workspace-/, "");
    const steps = Object.hasOwn(tours, id) ? tours[id] : undefined;
    for (const { index, title, body } of recordsOf(patches)) {
      const step = steps?.[numberOf(index) ?? -1];
      if (!step) continue;
      const words = { title: RENAMED[textOf(title)] ?? title, body };
      for (const name of ["title", "body"] as const) {
        const text = words[name];
        if (typeof text !== "string" || !text.trim()) continue;
        step[name] = text;
        applied++;
      }
    }
  }
  return applied;
}
