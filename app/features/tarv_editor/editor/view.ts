import { redraw } from "./redraw.ts";

export type ViewName = "save" | "build";

const KEPT = "zorvEditorView";

/** What the page shows, also when it is loaded anew. */
export const view = { name: (sessionStorage.getItem(KEPT) ?? "save") as ViewName };

export function show(name: ViewName): void {
  view.name = name;
  sessionStorage.setItem(KEPT, name);
  redraw();
}
