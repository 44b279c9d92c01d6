import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import { profileFolder } from "../../desktop/system/user_folders.ts";
import { type CommandLine, readCommandLine } from "./command_line.ts";
import { findInstallation, type Installation, PROFILE_NAME } from "./product_identity.ts";

/** Who and where we are. */
export interface Launch extends Installation {
  /** Holds what was built beside this program. */
  builtFolder: string;
  /** The user's own files. */
  profile: string;
  commandLine: CommandLine;
}

export function readLaunch(): Launch {
  const builtFolder = dirname(fileURLToPath(import.meta.url));
  return {
    ...findInstallation(process.execPath, dirname(builtFolder)),
    builtFolder,
    profile: profileFolder(PROFILE_NAME),
    commandLine: readCommandLine(process.argv.slice(2)),
  };
}
