/** The editor's page asks for the player's files here: it has no way to the host of its own. */

import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { EditorFileKind, EditorSaveRequest, TarvEditorPrefs } from "../shared/editor_files.ts";
import type { EditorReply, EditorRequestName, EditorRequests } from "../shared/editor_messages.ts";
import { isFromEditor, tellEditor } from "./editor_window.ts";

const kindOf = (kind: unknown): EditorFileKind => (kind === "profile" ? "profile" : "save");

/** What the player has chosen, now or before. Whatever comes into the editor with a save reaches no other file. */
const chosen = new Set<unknown>(["", undefined, null]);

/** Of what is remembered, what lies there is read, also by phones, or written over. Each has an older name as well. */
const REACHED = /^(last_?(save|profile)_?(file|folder)|sdk_?mods_?path)$/i;
const reachedBy = (prefs: object): unknown[] =>
  Object.entries(prefs).flatMap(([name, path]) => (REACHED.test(name) ? [path] : []));

function onlyChosen(...paths: unknown[]): void {
  if (!paths.every((path) => chosen.has(path))) throw new Error("Open this file in the editor first.");
}

const requests: {
  [Name in EditorRequestName]: (payload: Record<string, unknown>) => Promise<EditorRequests[Name]["result"]>;
} = {
  async loadPrefs() {
    const reply = await zorv.loadTarvEditorPrefs();
    for (const path of reachedBy(reply.data)) chosen.add(path);
    return reply;
  },
  async savePrefs(payload) {
    onlyChosen(...reachedBy(payload));
    return zorv.saveTarvEditorPrefs(payload as Partial<TarvEditorPrefs>);
  },
  openFile: ({ kind }) => zorv.tarvEditorOpenFile(kindOf(kind)),
  reopenFile: ({ kind }) => zorv.tarvEditorReopenFile(kindOf(kind)),
  async saveFile(payload) {
    if (payload.overwrite === true) onlyChosen(payload.overwritePath);
    return zorv.tarvEditorSaveFile(payload as unknown as EditorSaveRequest);
  },
  gameState: () => zorv.tarvEditorGameState(),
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
    if (result.ok && "path" in result) {
      for (const path of [result.path, result.folder, ...reachedBy(result.prefs ?? {})]) chosen.add(path);
      listeners.tell("file", result.path);
    }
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
