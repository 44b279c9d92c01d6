/** Brings the editor into its tab, and again when it has gone. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";
import { sharedRun } from "../../../shared/shared_run.ts";

export const { editorPlace, editorTabStatus, editorTrouble, editorViews, loadEditorBtn } = elementGroup({
  editorPlace: "div",
  editorTabStatus: "p",
  editorTrouble: "div",
  editorViews: "fieldset",
  loadEditorBtn: "button",
});

/** Not in the markup: each start would wait for the document that even an empty frame has. */
export const editorFrame = globalThis.document?.createElement("iframe");

/** The publisher's own editor has another one at each start. */
export let editorOrigin = "";

const editorState = stateSlice({ editorLoaded: false, editorLoadInFlight: false });

function setEditorTabStatus(text: string, kind: Kind): void {
  setLine(editorTabStatus, text, kind);
  editorTrouble.hidden = !text;
  loadEditorBtn.hidden = editorState.editorLoadInFlight;
}

/** Once, unless it is forced. */
export const loadEditor = sharedRun(async ({ force = false } = {}): Promise<void> => {
  if (editorState.editorLoaded && !force) return;
  editorState.editorLoadInFlight = true;
  editorFrame.hidden = true;
  setEditorTabStatus("Starting bundled Tarv editor...", "");
  const [text, kind] = await bringEditor();
  editorState.editorLoadInFlight = false;
  editorState.editorLoaded = kind !== "bad";
  // Whoever has the editor before him needs no word of it.
  setEditorTabStatus(kind === "ok" ? "" : text, kind);
  appendActivity(text);
});

async function bringEditor(): Promise<[text: string, kind: Kind]> {
  try {
    const { url, hosted, message, isPublishers = false } = await zorv.tarvEditorUrl();
    editorViews.hidden = isPublishers;
    editorOrigin = new URL(url).origin;
    // Setting it loads the page anew, also from the same address.
    editorFrame.src = url;
    editorFrame.hidden = false;
    if (!editorFrame.isConnected) placeFrame();
    if (hosted && !isPublishers) void tellLateFailure();
    return [message, hosted ? "ok" : "warning"];
  } catch (error) {
    return [`Tarv editor failed to load: ${messageOf(error)}`, "bad"];
  }
}

const lateAnswers = newestAnswers();

/** The editor is there before it is certain that items can be read. */
async function tellLateFailure(): Promise<void> {
  const reply = await lateAnswers.wait(zorv.tarvEditorUrl(true));
  // Whoever loads it anew hears how that goes.
  if (!reply || reply.hosted || editorState.editorLoadInFlight) return;
  setEditorTabStatus(reply.message, "warning");
  appendActivity(reply.message);
}

function placeFrame(): void {
  Object.assign(editorFrame, { id: "editorFrame", title: "Tarv Editor", allow: "clipboard-write" });
  editorPlace.prepend(editorFrame);
}
