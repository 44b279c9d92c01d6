import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { EDITOR_ORIGIN, editorHostOperations } from "../shared/editor_host.ts";
import { createEditorProcess } from "./editor_process.ts";
import { createEditorFetch, serveEditor } from "./editor_requests.ts";
import { editorFileHandlers } from "./files/editor_files.ts";
import { PREFS_FILENAME } from "./files/tarv_editor_prefs_store.ts";

export { savesForPhone } from "./files/editor_files.ts";
export { editorPrefs } from "./files/tarv_editor_prefs_store.ts";

/** The one editor of this host. Nothing of it starts before it is first asked for. */
export function tarvEditor({ profile, resources, toolFolder, pythonTools, built, userLanguage }: HostCore) {
  const { pythonCandidates } = pythonTools;
  const editor = createEditorProcess({ toolFolder, resources, pythonCandidates });
  const url = `${EDITOR_ORIGIN}/`;

  return {
    userFiles: [
      { key: "tarvEditorPrefs", label: "Tarv Editor Steam ID / Folders", fileName: PREFS_FILENAME },
    ],
    handlers: [
      editorFileHandlers(profile, { choosePath: userLanguage.choosePath, documentsFolder }),
      handlersOf(editorHostOperations, {
        async tarvEditorUrl() {
          try {
            await editor.start();
            const message =
              "Loaded bundled Tarv editor with save/profile API routing and ZORV delivery adapter.";
            return { ok: true, url, hosted: true, message };
          } catch (error) {
            const message = `Hosted Tarv editor failed; falling back to raw file view. ${messageOf(error)}`;
            return { ok: false, url, hosted: false, message };
          }
        },
      }),
    ],
    origins: { [EDITOR_ORIGIN]: serveEditor(editor, built("editor", "index.html")) },
    /** What a phone asks of the editor. */
    fetchForPhone: createEditorFetch(editor),
    shutDown: editor.stop,
  } satisfies HostFeature & Record<string, unknown>;
}
