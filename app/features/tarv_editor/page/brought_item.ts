/** The editor takes no item from the page around it: whoever brings one pastes its code there, and reads here how. */

import { copyAndTell, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { onTabShown, switchTab } from "../../../page/tabs.ts";
import { collectEditorSerials, onEditorCodes } from "./editor_codes.ts";

const { editorNextStep } = elementGroup({ editorNextStep: "p" });

let brought = "";

export function bringToEditor(code: string): Promise<void> {
  switchTab("tarv-editor");
  brought = code;
  return copyAndTell(
    code,
    editorNextStep,
    "The item's code is copied. Choose “Build an item”, and paste it into “Item code”.",
    "The item's code is in Serial Converter. Copy it there, then paste it under “Build an item”.",
  );
}

const forget = (): void => setLine(editorNextStep, "");

export function wireBroughtItem(): void {
  onTabShown(forget);
  onEditorCodes(() => collectEditorSerials().includes(brought) && forget());
}
