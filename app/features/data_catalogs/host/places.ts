/** Where the data catalogs lie: as they ship, and as they were downloaded. */

import { basename, join } from "node:path";

/** The manifest's name, of the copies that ship and in the cache. */
export const MANIFEST = "catalog_manifest.json";
const REFRESH_STATE = "refresh_state.json";
/** What the roll site has sent; it shares the folder of the cache. */
const ROLL_SITE_CACHE = "vazarided_v1.json";

/** The cache's own files: nothing that is downloaded may take their names. */
export const CONTROL_FILES: readonly string[] = [MANIFEST, REFRESH_STATE, ROLL_SITE_CACHE];

export interface CatalogPlaces {
  /** The folder of downloaded copies. */
  cache: string;
  /** What the code site has sent last. */
  codeSiteCache: string;
  /** The folders of the copies that ship, in the order in which a file is looked for. */
  shipped: readonly string[];
  /** The first of them. */
  resourceDir: string;
  docsDataDir: string;
  /** The last of them. */
  appDir: string;
}

/** Given the user's profile and the folder of the application's resources. */
export function catalogPlaces(profile: string, appDir: string): CatalogPlaces {
  const resourceDir = join(appDir, "external_app", "v22_parts_codes_fixed", "resources");
  const docsDataDir = join(appDir, "docs", "data");
  const modDataDirs = ["sdkmod_data", "mod_extracted/Plovrin"].map((folder) => join(appDir, folder));
  return {
    cache: join(profile, "zorv_data"),
    codeSiteCache: join(profile, "bl4_qeb_codes.json"),
    shipped: [resourceDir, docsDataDir, ...modDataDirs, appDir],
    resourceDir,
    docsDataDir,
    appDir,
  };
}

/** Whatever folders its name has, the file lies directly in the cache. */
export const cachedFile = ({ cache }: CatalogPlaces, name: string): string => join(cache, basename(name));
export const cachedManifestFile = ({ cache }: CatalogPlaces): string => join(cache, MANIFEST);
export const refreshStateFile = ({ cache }: CatalogPlaces): string => join(cache, REFRESH_STATE);
export const rollSiteCacheFile = ({ cache }: CatalogPlaces): string => join(cache, ROLL_SITE_CACHE);
