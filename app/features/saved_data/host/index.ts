import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import { openFolder } from "../../../desktop/system/open_link.ts";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import type { UserDataFileDefinition } from "../../../shared/profile_stores.ts";
import type { CatalogPlaces } from "../../data_catalogs/host/index.ts";
import { savedDataHandlers } from "./saved_data_operations.ts";

export const savedData = (
  { profile, appVersion, userLanguage }: HostCore,
  userFiles: () => readonly UserDataFileDefinition[],
  catalogs: CatalogPlaces,
): HostFeature => ({
  handlers: [
    savedDataHandlers(profile, appVersion, userFiles, catalogs, {
      choosePath: userLanguage.choosePath,
      documentsFolder,
      openFolder,
    }),
  ],
});
