/** The editor has changes that are in no file: who closes the window is asked first. */

import { noteUnsavedEditor } from "../../../page/closing.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { isFromEditor } from "./editor_window.ts";

let isUnsaved = false;
export const hasUnsavedChanges = (): boolean => isUnsaved;

export function wireUnsavedChanges(): void {
  window.addEventListener("message", (event: MessageEvent<unknown>) => {
    const { zorvEditorUnsaved: told } = recordOf(event.data);
    if (typeof told !== "boolean" || !isFromEditor(event)) return;
    isUnsaved = told;
    noteUnsavedEditor(told);
  });
}
