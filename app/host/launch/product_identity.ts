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

/**
 * The folder with all that ships, beside the package's executable. The second is a whole one as well: it is there alone
 * when Windows' installer was cut off just before it renamed it.
 */
const SHIPPED = ["resources", "resources.new"];

export const shippedFolder = (executable: string, exists = existsSync): string | undefined =>
  SHIPPED.map((name) => join(dirname(executable), name)).find((folder) => exists(folder));

/** A run from source has no shipped folder beside its executable, which is Node.js. */
export function findInstallation(executable: string, sourceRoot: string, exists = existsSync): Installation {
  const shipped = shippedFolder(executable, exists);
  return { packaged: shipped !== undefined, resources: shipped ?? sourceRoot };
}
