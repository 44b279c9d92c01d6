/** A short word at the lower edge of the window, for what has no place of its own. */

import { answerButton } from "../actions/answers.ts";
import { textElement } from "../controls/lines.ts";
import { onTabShown } from "../tabs.ts";

const SHOWN_MS = 4200;
/** Time enough to see what has happened, and to press the button. */
const UNDO_MS = 10_000;

let toast: HTMLElement | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

export const hideLayoutToast = (): void => toast?.classList.remove("visible");

export function showLayoutToast(text: string, undo?: () => void): void {
  if (!toast) {
    toast = document.createElement("div");
    toast.id = "zorvLayoutToast";
    toast.className = "zorv-layout-toast";
    toast.role = "status";
    document.body.append(toast);
    // On another tab, it would be about nothing.
    onTabShown(hideLayoutToast);
  }
  const takeBack = () => {
    hideLayoutToast();
    undo?.();
  };
  toast.replaceChildren(textElement("span", text), ...(undo ? [answerButton("Undo", takeBack)] : []));
  toast.classList.add("visible");
  clearTimeout(hiding);
  hiding = setTimeout(hideLayoutToast, undo ? UNDO_MS : SHOWN_MS);
}
