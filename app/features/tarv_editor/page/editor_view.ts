/** The editor stands in the page as if it were a part of it: as large, with its views in the page's head, and its card. */

import { markChosen } from "../../../page/controls/buttons.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { openAppFinder } from "../../../page/finder/finder.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { EditorViewName } from "../shared/editor_messages.ts";
import { isFromEditor, tellEditor } from "./editor_window.ts";
import { editorFrame } from "./load_editor.ts";

export const { editorCard } = elementGroup({ editorCard: "aside" });

const tellLook = (): void =>
  tellEditor({
    zorvEditorLook: {
      textScale: document.documentElement.style.getPropertyValue("--zorv-text-scale") || "1",
      isCompact: document.body.classList.contains("zorv-density-compact"),
    },
  });

/** Without a place in the editor, the card stands below it. */
function placeCard(place: unknown): void {
  const { left, top, width, height, isCovered } = recordOf(place);
  const numbers = [left, top, width, height].map(Number);
  const isBeside = numbers.every(Number.isFinite);
  editorCard.classList.toggle("in-editor", isBeside);
  editorCard.classList.toggle("covered", isBeside && isCovered === true);
  const [x, y, w, h] = isBeside ? numbers : [];
  editorCard.style.cssText = isBeside ? `left: ${x}px; top: ${y}px; width: ${w}px; max-height: ${h}px` : "";
}

export function wireEditorView(): void {
  onClick("[data-editor-view]", ({ dataset }) =>
    tellEditor({ zorvEditorView: dataset.editorView as EditorViewName }),
  );
  window.addEventListener("message", (event: MessageEvent<unknown>) => {
    if (!isFromEditor(event)) return;
    const {
      zorvEditorView: view,
      zorvEditorCardPlace: place,
      zorvEditorFinder: isFinderCalled,
    } = recordOf(event.data);
    if (isFinderCalled) openAppFinder();
    if (view) markChosen("data-editor-view", String(view));
    if (place !== undefined) placeCard(place);
  });
  editorFrame.addEventListener("load", tellLook);
  const observer = new MutationObserver(tellLook);
  observer.observe(document.documentElement, { attributeFilter: ["style"] });
  observer.observe(document.body, { attributeFilter: ["class"] });
}
