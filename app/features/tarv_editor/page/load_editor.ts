/** Brings the editor into its tab, and again when it has gone. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";

export const { editorFrame, editorTabStatus, editorTrouble, loadEditorBtn } = elementGroup({
  editorFrame: "iframe",
  editorTabStatus: "p",
  editorTrouble: "div",
  loadEditorBtn: "button",
});

const editorState = stateSlice({ editorLoaded: false, editorLoadInFlight: false });

function setEditorTabStatus(text: string, kind: Kind): void {
  setLine(editorTabStatus, text, kind);
  editorTrouble.hidden = !text;
  loadEditorBtn.hidden = editorState.editorLoadInFlight;
}

/** Once, unless it is forced. */
export async function loadEditor({ force = false } = {}): Promise<void> {
  if (editorState.editorLoadInFlight || (editorState.editorLoaded && !force)) return;
  editorState.editorLoadInFlight = true;
  editorFrame.hidden = true;
  setEditorTabStatus("Starting bundled Tarv editor...", "");
  const [text, kind] = await bringEditor();
  editorState.editorLoadInFlight = false;
  editorState.editorLoaded = kind !== "bad";
  // Whoever has the editor before him needs no word of it.
  setEditorTabStatus(kind === "ok" ? "" : text, kind);
  appendActivity(text);
}

async function bringEditor(): Promise<[text: string, kind: Kind]> {
  try {
    const { url, hosted, message } = await zorv.tarvEditorUrl();
    // Setting it loads the page anew, also from the same address.
    editorFrame.src = url;
    editorFrame.hidden = false;
    return [message, hosted ? "ok" : "warning"];
  } catch (error) {
    return [`Tarv editor failed to load: ${messageOf(error)}`, "bad"];
  }
}
