import { setTimeout as delay } from "node:timers/promises";
import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { jobsInThreads } from "../../../host/thread_job.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { ItemResolver } from "../../item_resolver/host/index.ts";
import { SAVE_JOB_MS, tellTooLarge } from "../../save_files/host/index.ts";
import { EDITOR_ORIGIN, editorHostOperations } from "../shared/editor_host.ts";
import { createDelivery } from "./delivery.ts";
import { createEditorItems } from "./editor_items.ts";
import { createEditorFetch, serveEditor } from "./editor_requests.ts";
import { createEditorService } from "./editor_service.ts";
import { editorFileHandlers } from "./files/editor_files.ts";
import { PREFS_FILENAME } from "./files/tarv_editor_prefs_store.ts";
import { findPublishersEditor } from "./publishers_editor.ts";
import type { RunSaveJob, saveJobs } from "./saves/save_jobs.ts";

export { savesForPhone } from "./files/editor_files.ts";
export { editorPrefs } from "./files/tarv_editor_prefs_store.ts";

/** What reads items may take seconds to start. Until then, the player looks for his save. */
const PATIENCE_MS = 500;

export function tarvEditor(core: HostCore, resolver: ItemResolver, isGameRunning: () => Promise<boolean>) {
  const { profile, pythonTools, requestBridge, built, userLanguage } = core;
  const items = createEditorItems(pythonTools, resolver);
  const inThread = jobsInThreads<typeof saveJobs>(built("editor_saves.js"), SAVE_JOB_MS);
  const runSaveJob: RunSaveJob = (name, ...args) => inThread(name, ...args).catch(tellTooLarge);
  const delivery = createDelivery({ request: requestBridge, isGameRunning });
  const service = createEditorService({ items, itemData: resolver.itemData, delivery, runSaveJob });
  const publishers = findPublishersEditor(core);
  const ownUrl = `${EDITOR_ORIGIN}/`;

  return {
    userFiles: [
      { key: "tarvEditorPrefs", label: "Tarv Editor Steam ID / Folders", fileName: PREFS_FILENAME },
    ],
    handlers: [
      editorFileHandlers(profile, runSaveJob, { choosePath: userLanguage.choosePath, documentsFolder }),
      handlersOf(editorHostOperations, {
        async tarvEditorUrl(_context, waits) {
          try {
            const url = publishers ? `${await publishers.start()}/` : ownUrl;
            if (!publishers) await Promise.race([items.ready(), ...(waits ? [] : [delay(PATIENCE_MS)])]);
            const message =
              "Loaded bundled Tarv editor with save/profile API routing and ZORV delivery adapter.";
            return { ok: true, url, hosted: true, message, ...(publishers && { isPublishers: true }) };
          } catch (error) {
            const message = `Hosted Tarv editor failed; falling back to raw file view. ${messageOf(error)}`;
            return { ok: false, url: ownUrl, hosted: false, message };
          }
        },
        async tarvEditorGameState(_context, isSilent) {
          return { ok: true, isPlaying: await delivery.isPlaying(isSilent) };
        },
      }),
    ],
    origins: { [EDITOR_ORIGIN]: serveEditor(service, built) },
    /** What a phone asks of the editor. */
    fetchForPhone: createEditorFetch(service, publishers),
    shutDown: () => publishers?.stop(),
  } satisfies HostFeature & Record<string, unknown>;
}
