/** Opens and writes the files that the editor works on. */

import { basename, dirname } from "node:path";
import { documentsFolder } from "../../../../desktop/system/documents_folder.ts";
import { choosePath, type FileDialog } from "../../../../desktop/system/file_dialogs.ts";
import { readWhole } from "../../../../host/files/held_files.ts";
import { type HostCallContext, handlersOf } from "../../../../host/operation_registry.ts";
import { messageOf, noneIfMissing } from "../../../../shared/errors.ts";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import {
  allowedSaveExtension,
  bl4ClientSaveFolderCandidates,
  firstExistingPath,
  normalizePathValue,
  readSaveFilePayload,
  SAVE_MAX_BYTES,
  saveProblem,
  steamIdFromSavePath,
} from "../../../save_files/host/index.ts";
import {
  type EditorFile,
  type EditorFileKind,
  type EditorSaveRequest,
  editorFileOperations,
  type TarvEditorPrefs,
} from "../../shared/editor_files.ts";
import type { RunSaveJob } from "../saves/save_jobs.ts";
import { createKeptSaves, itself } from "./kept_saves.ts";
import { type Caller, seenSave } from "./open_saves.ts";
import { allowedSaveFolders, checkedFile } from "./save_folders.ts";
import { editorPrefs, folderFromFile } from "./tarv_editor_prefs_store.ts";

interface Kind extends Pick<FileDialog, "title" | "types"> {
  file: "lastSaveFile" | "lastProfileFile";
  folder: "lastSaveFolder" | "lastProfileFolder";
  missing: string;
}

const everything = { name: "All files", extensions: ["*"] };

const kinds: Readonly<Record<EditorFileKind, Kind>> = {
  save: {
    file: "lastSaveFile",
    folder: "lastSaveFolder",
    title: "Open BL4 save file",
    types: [{ name: "Save / YAML / Text", extensions: ["sav", "yaml", "yml", "txt"] }, everything],
    missing: "No remembered save file yet.",
  },
  profile: {
    file: "lastProfileFile",
    folder: "lastProfileFolder",
    title: "Open BL4 profile.sav",
    types: [{ name: "Profile / YAML", extensions: ["sav", "yaml", "yml"] }, everything],
    missing: "No remembered profile file yet.",
  },
};

const kindOf = (kind: unknown): Kind => kinds[kind === "profile" ? "profile" : "save"];

/** Of a save that is written out, or of one for the game. */
const endingOf = (name: string): "yaml" | "sav" => (/\.(ya?ml|txt)$/i.test(name) ? "yaml" : "sav");

const refused = (message: string) => ({ ok: false, message }) as const;
const canceled = (message: string) => ({ ok: false, canceled: true, message }) as const;

async function read(profile: string, path: string, stored: TarvEditorPrefs, by: Caller) {
  const payload = await readSaveFilePayload(path);
  if (!payload.ok) return payload;
  const { bytes: shared, ...named } = payload;
  // Memory that threads share has no digest.
  const bytes = Buffer.from(shared);
  await seenSave(profile, await itself(path), by).note(bytes);
  const steamId = steamIdFromSavePath(payload.path) || stored.steamId;
  return { ...named, base64: bytes.toString("base64"), steamId } satisfies EditorFile;
}

/** What a phone finds of this computer's saves. */
export function savesForPhone(profile: string, documents = documentsFolder) {
  const prefs = editorPrefs(profile);
  return {
    folders: async () => allowedSaveFolders(await documents(), await prefs.read()),
    checkedFile,
    readFile: async (path: string, by: Caller) => read(profile, path, await prefs.read(), by),
  };
}

export function editorFileHandlers(
  profile: string,
  runSaveJob: RunSaveJob,
  desktop = { choosePath, documentsFolder },
) {
  const prefs = editorPrefs(profile);
  const saves = createKeptSaves(profile);

  const firstFolder = async ({ steamId }: TarvEditorPrefs, ...remembered: string[]): Promise<string> =>
    firstExistingPath([
      ...remembered,
      ...bl4ClientSaveFolderCandidates(await desktop.documentsFolder(), steamId),
    ]);

  /** Where a phone may go no further than the folders of saves. */
  const checkedForPhone = async (file: string, { mobile }: HostCallContext, stored: TarvEditorPrefs) =>
    mobile ? checkedFile(file, await allowedSaveFolders(await desktop.documentsFolder(), stored)) : file;

  async function open(context: HostCallContext, asked?: EditorFileKind) {
    const { file, folder, title, types } = kindOf(asked);
    const stored = await prefs.read();
    const start = await firstFolder(stored, stored[folder], folderFromFile(stored[file]));
    const path = await desktop.choosePath({ ask: "open", title, folder: start, ...(types && { types }) });
    if (!path) return canceled("No file selected.");
    const payload = await read(profile, path, stored, context.sender.id);
    if (!payload.ok) return payload;
    const { steamId } = payload;
    const changes = { [file]: payload.path, [folder]: payload.folder, ...(steamId && { steamId }) };
    return { ...payload, prefs: await prefs.remember(context, changes) };
  }

  async function reopen(context: HostCallContext, asked?: EditorFileKind) {
    const { file, missing } = kindOf(asked);
    const stored = await prefs.read();
    if (!stored[file]) return refused(missing);
    const path = await checkedForPhone(stored[file], context, stored);
    const payload = await read(profile, path, stored, context.sender.id);
    if (!payload.ok || !payload.steamId || payload.steamId === stored.steamId) return payload;
    return { ...payload, prefs: await prefs.remember(context, { steamId: payload.steamId }) };
  }

  /** Empty when the user closes the dialog. */
  async function chooseTarget(name: string, stored: TarvEditorPrefs): Promise<string> {
    const { lastExportFolder, lastSaveFolder, lastSaveFile } = stored;
    const ending = endingOf(name);
    const chosen = await desktop.choosePath({
      ask: "save",
      title: "Save encrypted BL4 file",
      folder: await firstFolder(stored, lastExportFolder, lastSaveFolder, folderFromFile(lastSaveFile)),
      name,
      types: [{ name: ending === "sav" ? "BL4 Save" : "YAML", extensions: [ending] }],
    });
    return normalizePathValue(chosen);
  }

  /** In the folder of another account, the game opens only what is sealed for that one. */
  async function sealedAnew(base64: string, account: string, path: string): Promise<string | undefined> {
    const owner = steamIdFromSavePath(path);
    if (!account || !owner || account === owner || endingOf(path) !== "sav") return undefined;
    return runSaveJob("encrypt", await runSaveJob("decrypt", base64, account), owner);
  }

  async function save(context: HostCallContext, request: EditorSaveRequest) {
    const { overwrite, overwritePath, suggestedName, kind, base64, account } = recordOf(request);
    const stored = await prefs.read();
    const own = normalizePathValue(overwritePath);
    const given = overwrite === true ? own : "";
    const name = basename((textOf(suggestedName) || "save_encrypted.sav").replaceAll("\\", "/"));
    const path = given ? await checkedForPhone(given, context, stored) : await chooseTarget(name, stored);
    if (!path) return canceled("Save cancelled.");
    // By its name, the game and the editor know what to make of it.
    if (!given && !(allowedSaveExtension(path) && endingOf(path) === endingOf(name))) {
      return refused(`Choose a name that ends in .${endingOf(name)}.`);
    }
    // The player may have opened a save among his downloads, where programs lie as well.
    if (given && !allowedSaveExtension(path)) {
      return refused("The editor writes over save files alone.");
    }

    const sealed = given ? undefined : await sealedAnew(textOf(base64), textOf(account), path);
    const bytes = decoded(sealed ?? base64);
    if (typeof bytes === "string") return refused(bytes);
    try {
      const before = await readWhole(path).catch(noneIfMissing);
      if (before && saveProblem(before) && !saveProblem(bytes)) {
        return refused("The game can't load the saves that this build makes. Choose another name.");
      }
      // Whoever chooses another place has been asked about the file there. Into his own, the game may have saved since.
      // Only our editor, which says whose save it is, knows what to do then.
      const isAware = context.mobile || account !== undefined;
      const isOwnPlace = !given && isAware && (await itself(path)) === (await itself(own));
      // One that is still another account's, the game can't have loaded. To write over it would leave it so.
      if (isOwnPlace && !sealed && !context.mobile) return { ok: false, isOwnPlace } as const;
      await saves.write(path, bytes, { by: context, isMeant: !given && !isOwnPlace });
    } catch (error) {
      return refused(`Could not write file: ${messageOf(error)}`);
    }
    const folder = dirname(path);
    const steamId = steamIdFromSavePath(path);
    // The last save is what the player opens again: a profile doesn't take its place.
    const written = kindOf(kind ?? (path === stored.lastProfileFile ? "profile" : "save"));
    const changes = {
      [written.file]: path,
      [written.folder]: folder,
      lastExportFolder: folder,
      ...(steamId && { steamId }),
    };
    return {
      ok: true,
      path,
      name: basename(path),
      folder,
      prefs: await prefs.remember(context, changes),
      ...(sealed && { sealed: { base64: sealed, account: steamId } }),
    } as const;
  }

  return handlersOf(editorFileOperations, {
    loadTarvEditorPrefs: prefs.load,
    saveTarvEditorPrefs: { page: prefs.save, phone: prefs.saveFromPhone },
    tarvEditorOpenFile: open,
    tarvEditorReopenFile: { page: reopen, phone: reopen },
    tarvEditorSaveFile: { page: save, phone: save },
    async tarvEditorEarlierSaves(_context, path) {
      try {
        return { ok: true, saves: await saves.earlier(normalizePathValue(path)) };
      } catch (error) {
        return refused(messageOf(error));
      }
    },
    async tarvEditorPutSaveBack(context, path, id) {
      try {
        await saves.putBack(normalizePathValue(path), id, context);
        return { ok: true };
      } catch (error) {
        return refused(messageOf(error));
      }
    },
  });
}

/** The file that was sent, or what is wrong with it. */
function decoded(base64: unknown): Uint8Array | string {
  if (typeof base64 !== "string" || !base64) return "No file data to write.";
  let bytes: Uint8Array;
  try {
    // Strict, unlike Buffer: a save with a gap in it would be written as if it were whole.
    bytes = Buffer.from(atob(base64), "latin1");
  } catch (error) {
    return `Could not decode file data: ${messageOf(error)}`;
  }
  if (!bytes.length) return "Encrypted data is empty.";
  return bytes.length > SAVE_MAX_BYTES ? "Encrypted file is larger than the 48 MB editor limit." : bytes;
}
