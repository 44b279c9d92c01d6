import { onClick } from "../../../page/controls/clicks.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { wireBroughtItem } from "./brought_item.ts";
import { wireEarlierSaves } from "./earlier_saves.ts";
import { wireEditorCodes } from "./editor_codes.ts";
import { wireEditorView } from "./editor_view.ts";
import { wireFileRequests } from "./file_requests.ts";
import { wireLiveCard } from "./live_card.ts";
import { loadEditor } from "./load_editor.ts";
import { wireUnsavedChanges } from "./unsaved_changes.ts";

export { bringToEditor } from "./brought_item.ts";
export { editorSerialsNow } from "./editor_codes.ts";

export const tarvEditor: PageFeature = {
  name: "Tarv Editor",
  wire() {
    wireFileRequests();
    wireLiveCard();
    wireEditorView();
    wireEarlierSaves();
    wireBroughtItem();
    wireUnsavedChanges();
    // Last: it tells the others.
    wireEditorCodes();
    onClick("#loadEditorBtn, #reloadEditorBtn", () => loadEditor({ force: true }));
    onTabShown((tab) => tab === "tarv-editor" && loadEditor());
  },
  load: loadEditor,
};
