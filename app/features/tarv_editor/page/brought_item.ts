/** The editor takes no item from the page around it: whoever brings one pastes its code there, and reads here how. */

import { copyAndTell, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { onTabShown, switchTab } from "../../../page/tabs.ts";
import { collectEditorSerials, onEditorCodes } from "./editor_codes.ts";
import { editorViews, loadEditor } from "./load_editor.ts";

const { editorNextStep } = elementGroup({ editorNextStep: "p" });

let brought = "";

export function bringToEditor(code: string): Promise<void> {
  switchTab("tarv-editor");
  brought = code;
  return copyAndTell(
    code,
    editorNextStep,
    loadEditor().then(nextStep),
    "The item's code is in Serial Converter. Copy it there, then paste it into the editor.",
  );
}

/** Once the editor is there, it is known whether it is the publisher's own, which has other controls. */
const nextStep = (): string =>
  editorViews.hidden
    ? "Serial ready — use Tarv Editor with Serial Tools / pasted @U."
    : "The item's code is copied. Choose “Build an item”, and paste it into “Item code”.";

const forget = (): void => setLine(editorNextStep, "");

export function wireBroughtItem(): void {
  onTabShown(forget);
  onEditorCodes(() => collectEditorSerials().includes(brought) && forget());
}
