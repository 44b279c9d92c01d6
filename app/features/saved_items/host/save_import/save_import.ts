/** Brings the items of a character's save into the saved items. Their codes stay here from the preview to the import. */

import { documentsFolder } from "../../../../desktop/system/documents_folder.ts";
import { choosePath } from "../../../../desktop/system/file_dialogs.ts";
import { type HostCallContext, handlersOf } from "../../../../host/operation_registry.ts";
import { ChangeRefused } from "../../../../host/profile_stores/json_store.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import {
  accountIdOf,
  bl4ClientSaveFolderCandidates,
  firstExistingPath,
  readSaveFilePayload,
  SAVE_MAX_BYTES,
  type SaveFilePayload,
  saveProblem,
  steamIdFromSavePath,
} from "../../../save_files/host/index.ts";
import {
  type SaveImportReply,
  type SaveImportRequest,
  type SavePreviewReply,
  type SavePreviewRequest,
  saveImportOperations,
} from "../../shared/save_import.ts";
import type { NamesOfItems } from "../item_names.ts";
import { bookmarksOperations } from "../serial_bookmarks_store.ts";
import type { SaveItemsPreview } from "./extract.ts";
import { merge } from "./merge.ts";
import type { ReadSave, SaveToRead } from "./read_save.ts";

type ChosenFile = Pick<SaveFilePayload, "ok" | "name" | "path" | "bytes">;
type Chosen = ChosenFile | Extract<SavePreviewReply, { ok: false }>;

interface StagedSave {
  file: ChosenFile;
  /** Missing until the file could be read. */
  preview?: SaveItemsPreview | undefined;
}

const isEncrypted = ({ name }: ChosenFile): boolean => /\.sav$/i.test(name);

export function saveImportHandlers(
  profile: string,
  readSave: ReadSave,
  namesOf: NamesOfItems,
  desktop = { choosePath, documentsFolder },
) {
  const savedItems = bookmarksOperations(profile);
  /** By the caller: neither the page nor a phone gets in the way of the other's import. */
  const staged = new Map<HostCallContext["sender"]["id"], StagedSave>();
  const inTurn = createJobQueue(1);

  async function chooseFile(): Promise<Chosen> {
    const path = await desktop.choosePath({
      ask: "open",
      title: "Import items from a character save",
      folder: await firstExistingPath(bl4ClientSaveFolderCandidates(await desktop.documentsFolder())),
      types: [{ name: "BL4 character saves", extensions: ["sav", "yaml", "yml"] }],
    });
    return path ? readSaveFilePayload(path) : { ok: false, canceled: true };
  }

  async function preview(
    { sender }: HostCallContext,
    request: SavePreviewRequest,
    choose: (request: SavePreviewRequest) => Chosen | Promise<Chosen>,
  ): Promise<SavePreviewReply> {
    if (request.retry !== true) {
      const file = await choose(request);
      if (!file.ok) return file;
      staged.set(sender.id, { file });
    }
    const save = staged.get(sender.id);
    if (!save) return { ok: false, message: "Choose a save file first." };
    // What can't be read this time is not to be imported from the time before.
    save.preview = undefined;
    const { file } = save;
    const job: SaveToRead = { bytes: file.bytes };
    if (isEncrypted(file)) {
      const problem = saveProblem(file.bytes);
      if (problem) return { ok: false, message: problem };
      job.account = accountIdOf(textOf(request.account) || steamIdFromSavePath(file.path));
      if (!job.account) {
        const message = "Enter the Steam or Epic account ID used by this save.";
        return { ok: false, needsAccount: true, message };
      }
    }
    try {
      const { items, ...summary } = await readSave(job);
      const known = await namesOf(items.map(({ serial }) => serial));
      const named = items.map((item) => ({ ...item, name: known.get(item.serial) ?? item.name }));
      save.preview = { ...summary, items: named };
      return { ok: true, file: file.name, ...summary, names: named.map(({ name }) => name) };
    } catch (error) {
      return { ok: false, needsAccount: isEncrypted(file), message: messageOf(error) };
    }
  }

  /** One after the other: of two for the same preview, the second finds none. */
  const commit = (context: HostCallContext, request: SaveImportRequest): Promise<SaveImportReply> =>
    inTurn(async () => {
      const { id } = context.sender;
      const save = staged.get(id);
      const found = save?.preview;
      if (!found) return { ok: false, message: "Preview a save before importing." };
      const outcome = { imported: 0, skipped: 0, destination: "" };
      const reply = await savedItems.change(context, (stored, warnings) => {
        if (warnings.length) {
          throw new ChangeRefused("Existing bookmarks need review. Nothing was changed.");
        }
        const { data, ...told } = merge(stored, found, request);
        Object.assign(outcome, told);
        return data;
      });
      if (!reply.ok) return reply;
      // Another file may have been chosen meanwhile.
      if (staged.get(id) === save) staged.delete(id);
      return { ...reply, ...outcome };
    });

  return handlersOf(saveImportOperations, {
    previewSaveItems: {
      page: (context, request) => preview(context, recordOf(request), chooseFile),
      phone: (context, request) => preview(context, recordOf(request), sentFile),
    },
    commitSaveItems: commit,
  });
}

/** A phone sends the file along. */
function sentFile({ file }: SavePreviewRequest): Chosen {
  const { name, base64 } = recordOf(file);
  const isSave =
    typeof name === "string" &&
    /\.(sav|ya?ml)$/i.test(name) &&
    typeof base64 === "string" &&
    Buffer.byteLength(base64, "base64") <= SAVE_MAX_BYTES;
  if (!isSave) return { ok: false, message: "Choose a valid save file up to 48 MB." };
  const ownName = name.replace(/^.*[/\\]/s, "");
  return { ok: true, name: ownName, path: `mobile:${ownName}`, bytes: Buffer.from(base64, "base64") };
}
