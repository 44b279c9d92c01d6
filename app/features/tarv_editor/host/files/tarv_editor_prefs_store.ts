/** What the editor remembers: whose saves they are, and where they lie. */

import { dirname } from "node:path";
import type { HostCallContext } from "../../../../host/operation_registry.ts";
import { ChangeRefused, writeReply } from "../../../../host/profile_stores/json_store.ts";
import { profileStore } from "../../../../host/profile_stores/profile_store.ts";
import { fileWith, writtenAt } from "../../../../host/profile_stores/stored_fields.ts";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../../shared/profile_stores.ts";
import { accountIdOf, normalizePathValue } from "../../../save_files/host/index.ts";
import type { TarvEditorPrefs } from "../../shared/editor_files.ts";

export const PREFS_FILENAME = "tarv_editor_prefs.json";

const MAX_STEAM_ID_LEN = 64;

type PathField = Exclude<keyof TarvEditorPrefs, "version" | "steamId" | "updated_at">;

/** Each with its older name. */
const PATHS: Readonly<Record<PathField, string>> = {
  sdkModsPath: "sdk_mods_path",
  lastSaveFile: "last_save_file",
  lastSaveFolder: "last_save_folder",
  lastProfileFile: "last_profile_file",
  lastProfileFolder: "last_profile_folder",
  lastExportFolder: "last_export_folder",
  lastLegitFolder: "last_legit_folder",
};
const STEAM_IDS = ["steamId", "steam_id", "lastSteamEpicId"] as const;

const emptyPrefs = (): TarvEditorPrefs => ({
  version: 1,
  steamId: "",
  sdkModsPath: "",
  lastSaveFile: "",
  lastSaveFolder: "",
  lastProfileFile: "",
  lastProfileFolder: "",
  lastExportFolder: "",
  lastLegitFolder: "",
  updated_at: "",
});

export const folderFromFile = (path: string): string => path && dirname(path);

export function normalizePrefsPayload(payload: unknown, now: Date) {
  const fields = recordOf(payload);
  const path = (name: PathField) => normalizePathValue(textOf(fields[name], fields[PATHS[name]]));
  const lastSaveFile = path("lastSaveFile");
  const lastProfileFile = path("lastProfileFile");
  const lastSaveFolder = path("lastSaveFolder") || folderFromFile(lastSaveFile);
  const data: TarvEditorPrefs = {
    version: 1,
    steamId: textOf(...STEAM_IDS.map((name) => fields[name]))
      .replace(/\s/g, "")
      .slice(0, MAX_STEAM_ID_LEN),
    sdkModsPath: path("sdkModsPath"),
    lastSaveFile,
    lastSaveFolder,
    lastProfileFile,
    lastProfileFolder: path("lastProfileFolder") || folderFromFile(lastProfileFile),
    lastExportFolder: path("lastExportFolder") || lastSaveFolder,
    lastLegitFolder: path("lastLegitFolder"),
    updated_at: writtenAt(fields, now),
  };
  return { data, warnings: [] };
}

const UNREADABLE = "Failed to read Tarv Editor prefs: ";

const names: readonly string[] = [...STEAM_IDS, ...Object.entries(PATHS).flat()];

const store = profileStore<TarvEditorPrefs>(
  PREFS_FILENAME,
  {
    empty: emptyPrefs,
    recognizes: fileWith(
      Object.fromEntries(names.map((name) => [name, (value) => typeof value !== "object"])),
    ),
    normalize: normalizePrefsPayload,
    emptyWarning: "Tarv Editor prefs empty; started clean.",
    malformedWarning: UNREADABLE,
  },
  // Page and phone each change some of them.
  { entriesOf: Object.entries, merged: (payload) => payload },
);

export function editorPrefs(profile: string) {
  const path = store.filePath(profile);
  const operations = store.operations(profile);

  const change = (context: HostCallContext, changes: unknown) =>
    operations.change(context, (stored) => ({ ...stored, ...recordOf(changes) }));

  return {
    /** Whoever can't read them does without. */
    read: async (): Promise<TarvEditorPrefs> => (await store.read(path)).data,

    /** What is to be found again. Files are opened and written also where that can't be kept. */
    async remember(context: HostCallContext, changes: Partial<TarvEditorPrefs>): Promise<TarvEditorPrefs> {
      const kept = await change(context, changes);
      return kept.ok ? kept.data : store.read(path).then(({ data }) => ({ ...data, ...changes }));
    },

    load: async (context: HostCallContext) => told(await operations.load(context)),
    save: change,
    /** A phone may change the account alone: this computer's paths are chosen in its own dialogs. */
    async saveFromPhone(
      context: HostCallContext,
      changes: unknown,
    ): Promise<StoreWriteReply<TarvEditorPrefs>> {
      const isTold = operations.toldTo(context);
      // What it was told counts as stored: the computer may have opened another save since.
      const sent = Object.fromEntries(
        Object.entries(recordOf(changes)).filter(([name, value]) => !isTold(name, value)),
      );
      const change = (stored: TarvEditorPrefs, warnings: readonly string[]) =>
        withAccount(stored, warnings, sent);
      if (STEAM_IDS.some((name) => name in sent)) return operations.change(context, change);
      const { data, warnings } = told(await operations.load(context));
      return writeReply(async () => ({ ok: true, data: change(data, warnings), warnings }));
    },
  };
}

const isUnreadable = (warning: string): boolean => warning.startsWith(UNREADABLE);

/** A file that holds something else is not an empty one: what the user had there may still be mended. */
function told(reply: StoreReadResult<TarvEditorPrefs>): StoreReadResult<TarvEditorPrefs> {
  const message = reply.ok ? reply.warnings.find(isUnreadable) : `${UNREADABLE}${reply.message}`;
  return message ? { ok: false, data: emptyPrefs(), warnings: [message], message } : reply;
}

/** What a phone may make of them. */
function withAccount(
  stored: TarvEditorPrefs,
  warnings: readonly string[],
  sent: Record<string, unknown>,
): TarvEditorPrefs {
  if (warnings.some(isUnreadable)) throw new ChangeRefused("Could not verify desktop file preferences");
  const movesPath = Object.entries(PATHS).some(([name, older]) =>
    [name, older].some((key) => key in sent && normalizePathValue(sent[key]) !== stored[name as PathField]),
  );
  if (movesPath) {
    throw new ChangeRefused("Choose PC folders on the desktop; phone preferences cannot change them");
  }
  const accounts = STEAM_IDS.filter((name) => name in sent).map((name) => sent[name]);
  const isValid = (id: unknown) => typeof id === "string" && (!id.trim() || accountIdOf(id));
  if (!accounts.every(isValid)) throw new ChangeRefused("Enter a valid Steam or Epic account ID");
  return accounts.length ? { ...stored, steamId: textOf(accounts[0]) } : stored;
}
