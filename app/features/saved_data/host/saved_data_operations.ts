import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { openFolder } from "../../../desktop/system/open_link.ts";
import { writeChosenFile } from "../../../host/files/write_chosen_file.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { UserDataFileDefinition } from "../../../shared/profile_stores.ts";
import { type CatalogPlaces, dataCacheInfo } from "../../data_catalogs/host/index.ts";
import { type FolderReply, savedDataOperations, type UserDataBackup } from "../shared/saved_data.ts";
import { createUserDataBackup, userDataInfo } from "./user_data.ts";

export function savedDataHandlers(
  profile: string,
  appVersion: string,
  userFiles: () => readonly UserDataFileDefinition[],
  catalogs: CatalogPlaces,
  desktop = { choosePath, documentsFolder, openFolder },
) {
  /** Opens the folder that a reply is about. */
  async function opened<Reply extends FolderReply>(reply: Reply): Promise<Reply> {
    try {
      await desktop.openFolder(reply.path);
      return reply;
    } catch (error) {
      return { ...reply, ok: false, message: messageOf(error) };
    }
  }

  async function makeBackup() {
    const backup = await createUserDataBackup(profile, userFiles(), appVersion, new Date());
    return {
      contents: `${JSON.stringify(backup, null, 2)}\n`,
      files: Object.keys(backup.files),
      unread: unreadIn(backup),
    };
  }

  return handlersOf(savedDataOperations, {
    getUserDataInfo: () => userDataInfo(profile, userFiles()),

    async openUserDataFolder() {
      const { path } = await userDataInfo(profile, userFiles());
      return opened({ ok: true, path, message: "Opened saved data folder." });
    },

    exportUserDataBackup: {
      async page() {
        const path = await desktop.choosePath({
          ask: "save",
          title: "Export saved data backup",
          folder: await desktop.documentsFolder(),
          name: backupName(new Date()),
          types: [{ name: "ZORV JSON backup", extensions: ["json"] }],
        });
        if (!path) return { ok: false, canceled: true, message: "Backup export cancelled." };
        const { files, unread } = await writeChosenFile(path, makeBackup);
        const message = [`Saved data backup exported to ${path}`, ...unread].join(". ");
        return { ok: true, path, files, message, ...(unread.length && { isPartial: true }) };
      },
      async phone() {
        const { contents, unread } = await makeBackup();
        const base64 = Buffer.from(contents).toString("base64");
        const [message] = unread;
        return {
          ok: true,
          download: { name: backupName(new Date()), mime: "application/json", base64 },
          ...(message && { message }),
        };
      },
    },

    getDataCacheInfo: () => dataCacheInfo(catalogs),

    async openDataCacheFolder() {
      const info = await dataCacheInfo(catalogs);
      return opened({ ...info, message: "Opened downloaded catalog cache folder." });
    },
  });
}

const backupName = (now: Date): string =>
  `ZORV-Desktop-User-Data-Backup-${now.toISOString().slice(0, 19).replaceAll(":", "-")}.json`;

/** Whoever relies on the backup must hear what is not in it. */
function unreadIn({ files }: UserDataBackup): string[] {
  const labels = Object.values(files).flatMap((file) => ("error" in file ? [file.label] : []));
  return labels.length ? [`Not in it, because they could not be read: ${labels.join(", ")}.`] : [];
}
