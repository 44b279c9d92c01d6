/** What is in a game's folder of all that belongs there. Every question reads the disk anew. */

import { dirname, join, resolve } from "node:path";
import { sha256File } from "../../../host/files/sha256_file.ts";
import type { QuillarnFolderInfo, SdkModFileInfo, SdkModsReply } from "../shared/index.ts";
import type { FindTarget } from "./find_target.ts";
import { isSdkModsFolder, isThere, SDK_MODS } from "./game_root.ts";
import { requiredModsStatus } from "./install/mod_settings.ts";
import { inspectOak2Install } from "./install/oak2_install.ts";
import { MOD_FILE, type Shipped } from "./shipped.ts";

/** Empty for a file that can't be read. */
const digestOf = (path: string): Promise<string> => sha256File(path).catch(() => "");

export type StackReport = ReturnType<typeof createStackReport>;

export function createStackReport(shipped: Shipped, findTarget: FindTarget) {
  async function bundledSdkmodInfo(): Promise<SdkModFileInfo> {
    const sha256 = await digestOf(shipped.modFile);
    return {
      available: sha256 !== "",
      path: shipped.modFile,
      sha256,
      status: sha256 ? "bundled" : "missing",
      message: sha256
        ? "Bundled Plovrin.sdkmod is available in this app build."
        : "Bundled Plovrin.sdkmod is missing from this app build.",
    };
  }

  async function bundledQuillarnInfo(): Promise<QuillarnFolderInfo> {
    const available = await isQuillarn(shipped.quillarn);
    return {
      available,
      path: shipped.quillarn,
      status: available ? "bundled" : "missing",
      message: available
        ? "Bundled Quillarn is available in this app build."
        : "Bundled Quillarn folder is missing from this app build.",
    };
  }

  /** Of one "sdk_mods" folder, which may still be missing if the game is there. */
  async function sdkModsPathInfo(sdkModsPath: string, { allowMissing = false } = {}): Promise<SdkModsReply> {
    if (!sdkModsPath.trim()) return { ok: false, message: "No sdk_mods path was provided." };
    const path = resolve(sdkModsPath.trim());
    if (!isSdkModsFolder(path)) {
      return { ok: false, path, message: "Choose the Borderlands 4 sdk_mods folder." };
    }
    const gameRoot = dirname(path);
    const exists = await isThere(path);
    const willBeMade = !exists && allowMissing && (await isThere(gameRoot));
    const destination = join(path, MOD_FILE);
    const quillarnDestination = join(path, "Quillarn");
    const oak2 = await inspectOak2Install(gameRoot, shipped.publisher);
    const installedSdkmod = await installedSdkmodInfo(destination, await digestOf(shipped.modFile));

    let message = "sdk_mods folder does not exist.";
    if (exists) message = "sdk_mods folder found.";
    else if (willBeMade) message = "Borderlands 4 folder found; sdk_mods will be created.";
    return {
      ok: exists || willBeMade,
      message,
      path,
      gameRoot,
      destination,
      quillarnDestination,
      installedSdkmod,
      oak2,
      installedQuillarn: await installedQuillarnInfo(quillarnDestination),
      oak2Present: oak2.present,
      hasOak2: oak2.ok,
      sdkPresent: oak2.ok,
      zorvInstalled: installedSdkmod.available,
      hasZorv: installedSdkmod.available,
      requiredMods: exists
        ? await requiredModsStatus(path)
        : {
            ok: false,
            allInstalled: false,
            allEnabled: false,
            mods: [],
            message: "sdk_mods folder does not exist yet.",
          },
    };
  }

  return {
    bundledSdkmodInfo,
    bundledQuillarnInfo,
    installedSdkmodInfo,
    sdkModsPathInfo,

    /** Whether all that is needed is installed and switched on. */
    async detectOak2Status(sdkModsPath?: string): Promise<SdkModsReply> {
      const target = await findTarget(sdkModsPath);
      if (!target.ok) return target;
      const sdkMods = join(target.gameRoot ?? "", SDK_MODS);
      const found = await sdkModsPathInfo(sdkMods, { allowMissing: true });
      const { oak2, installedSdkmod } = found;
      // Also before there is a folder for them: the player is to read what is missing.
      const requiredMods = await requiredModsStatus(sdkMods);
      const isCurrent = installedSdkmod?.matchesBundled === true;
      return {
        ...found,
        requiredMods,
        ok: oak2?.ok === true && isCurrent && requiredMods.ok,
        message: (isCurrent && oak2?.message) || "Game SDK needs updating in this installation.",
      };
    },
  };
}

const FILE_MESSAGES = {
  missing: "No installed Plovrin.sdkmod found at this sdk_mods path.",
  current: "Installed SDK mod matches the bundled SDK mod.",
  different: "Installed SDK mod differs from the bundled SDK mod.",
  detected: "Installed SDK mod was detected; bundled comparison is unavailable.",
};

async function installedSdkmodInfo(path: string, bundledSha256: string): Promise<SdkModFileInfo> {
  const available = await isThere(path);
  const sha256 = await digestOf(path);
  const matchesBundled = sha256 !== "" && sha256 === bundledSha256;
  let status: keyof typeof FILE_MESSAGES = "detected";
  if (!available) status = "missing";
  else if (bundledSha256) status = matchesBundled ? "current" : "different";
  return { available, path, sha256, status, matchesBundled, message: FILE_MESSAGES[status] };
}

async function installedQuillarnInfo(path: string): Promise<QuillarnFolderInfo> {
  const available = await isQuillarn(path);
  return {
    available,
    path,
    status: available ? "detected" : "missing",
    message: available
      ? "Quillarn folder is installed at this sdk_mods path."
      : "Quillarn folder is not installed at this sdk_mods path.",
  };
}

export async function isQuillarn(folder: string): Promise<boolean> {
  const files = ["__init__.py", "pyproject.toml"].map((name) => isThere(join(folder, name)));
  return (await Promise.all(files)).every(Boolean);
}
