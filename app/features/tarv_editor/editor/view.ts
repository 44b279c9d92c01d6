import type { EditorViewName } from "../shared/editor_messages.ts";
import { redraw } from "./redraw.ts";

const KEPT = "zorvEditorView";

/** What the page shows, also when it is loaded anew. */
export const view = { name: (sessionStorage.getItem(KEPT) ?? "save") as EditorViewName };

export function show(name: EditorViewName): void {
  view.name = name;
  sessionStorage.setItem(KEPT, name);
  redraw();
}
