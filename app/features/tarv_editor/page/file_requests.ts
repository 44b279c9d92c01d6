/** The editor's page asks for the player's files here: it has no way to the host of its own. */

import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { EditorFileKind, EditorSaveRequest, TarvEditorPrefs } from "../shared/editor_files.ts";
import type { EditorReply, EditorRequestName, EditorRequests } from "../shared/editor_messages.ts";
import { isFromEditor, tellEditor } from "./editor_window.ts";

const kindOf = (kind: unknown): EditorFileKind => (kind === "profile" ? "profile" : "save");

const requests: {
  [Name in EditorRequestName]: (payload: Record<string, unknown>) => Promise<EditorRequests[Name]["result"]>;
} = {
  loadPrefs: () => zorv.loadTarvEditorPrefs(),
  savePrefs: (payload) => zorv.saveTarvEditorPrefs(payload as Partial<TarvEditorPrefs>),
  openFile: ({ kind }) => zorv.tarvEditorOpenFile(kindOf(kind)),
  reopenFile: ({ kind }) => zorv.tarvEditorReopenFile(kindOf(kind)),
  saveFile: (payload) => zorv.tarvEditorSaveFile(payload as unknown as EditorSaveRequest),
};

const listeners = createListeners<"file", string>();

/** Tells the path of each file that was opened or written. */
export const onEditorFile = (listener: (path: string) => void) => listeners.on("file", listener);

async function answer(name: string, payload: unknown): Promise<Omit<EditorReply, "zorvEditorReply">> {
  if (!Object.hasOwn(requests, name)) {
    return { ok: false, result: null, message: `Unknown editor request: ${name}` };
  }
  try {
    const result = await requests[name as EditorRequestName](recordOf(payload));
    if (result.ok && "path" in result) listeners.tell("file", result.path);
    return { ok: result.ok, result, message: ("message" in result && result.message) || "" };
  } catch (error) {
    return { ok: false, result: null, message: messageOf(error) };
  }
}

export function wireFileRequests(): void {
  window.addEventListener("message", async (event: MessageEvent<unknown>) => {
    const { zorvEditorRequest: name, id, payload } = recordOf(event.data);
    if (!name || !id || !isFromEditor(event)) return;
    tellEditor({
      zorvEditorReply: id as EditorReply["zorvEditorReply"],
      ...(await answer(String(name), payload)),
    });
  });
}
