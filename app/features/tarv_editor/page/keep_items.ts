/** The items from the editor, among the player's saved ones. */

import { answerTo } from "../../../page/actions/answers.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { keepCodes } from "../../saved_items/page/index.ts";
import { collectEditorSerials, onEditorCodes } from "./editor_codes.ts";

const { editorSaveItemBtn } = elementGroup({ editorSaveItemBtn: "button" });

export function wireKeepItems(): void {
  onEditorCodes(() => {
    editorSaveItemBtn.disabled = !collectEditorSerials().length;
  });
  onClick("#editorSaveItemBtn", (button) => keepCodes(collectEditorSerials(), answerTo(button)));
}
