import { existsSync } from "node:fs";
import { dirname, join } from "node:path";

export const PRODUCT_NAME = "Brassfern — Powered by Garv";

/** Names the folder with the user's files. */
export const PROFILE_NAME = "plovrin-tools";

/** Begins every line that the host writes for people who look for the cause of something. */
export const LOG_TAG = "[ZORV Host]";

export interface Installation {
  packaged: boolean;
  /** Holds the files that ship with the application. */
  resources: string;
}

/** A package ships with a "resources" folder beside its executable; a run from source has none there. */
export function findInstallation(executable: string, sourceRoot: string, exists = existsSync): Installation {
  const shipped = join(dirname(executable), "resources");
  return exists(shipped)
    ? { packaged: true, resources: shipped }
    : { packaged: false, resources: sourceRoot };
}
