import { join, resolve } from "node:path";
import type { choosePath } from "../../../desktop/system/file_dialogs.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { type SdkModsReply, type SdkTarget, sdkStackOperations } from "../shared/index.ts";
import type { FindTarget } from "./find_target.ts";
import { isSdkModsFolder, looksLikeBl4GameRoot, normalizeToGameRoot, SDK_MODS } from "./game_root.ts";
import type { createStackInstall } from "./install/stack_install.ts";
import type { StackReport } from "./stack_report.ts";

interface Desk {
  findTarget: FindTarget;
  report: StackReport;
  install: ReturnType<typeof createStackInstall>;
  remembered(): Promise<string>;
  choose: typeof choosePath;
}

export function sdkHandlers({ findTarget, report, install, remembered, choose }: Desk) {
  const inspect = async (target: SdkTarget, allowMissing: boolean): Promise<SdkModsReply> =>
    target.ok ? report.sdkModsPathInfo(target.path, { allowMissing }) : target;

  /** Players choose the folder that they know. One without the game names none, so that the earlier choice stays. */
  async function inspectChosen(chosen: string | undefined): Promise<SdkModsReply> {
    if (!chosen) return { ok: false, canceled: true, message: "No folder selected." };
    const gameRoot = normalizeToGameRoot(chosen);
    if (gameRoot && (await looksLikeBl4GameRoot(gameRoot))) {
      const path = isSdkModsFolder(chosen) ? resolve(chosen) : join(gameRoot, SDK_MODS);
      return report.sdkModsPathInfo(path, { allowMissing: true });
    }
    return {
      ok: false,
      message: "Choose the Borderlands 4 game folder, OakGame\\Binaries\\Win64, or sdk_mods folder.",
    };
  }

  const status = (_context: unknown, path?: string) => report.detectOak2Status(textOf(path));

  return handlersOf(sdkStackOperations, {
    detectSdkMods: async () => inspect(await findTarget(), false),
    browseSdkMods: {
      async page() {
        const title = "Choose the Borderlands 4 game folder, Win64 folder, or sdk_mods folder";
        return inspectChosen(await choose({ ask: "folder", title, folder: await remembered() }));
      },
      phone: (_context, path) => inspectChosen(textOf(path)),
    },
    detectOak2: status,
    recheckSdkStack: status,
    installSdkMod: (_context, path) => install.installBundledSdkMods(textOf(path)),
    installOak2: (_context, path, options) => install.installOak2SdkManager(textOf(path), recordOf(options)),
    async enableRequiredSdkMods(_context, path) {
      const found = await inspect(await findTarget(textOf(path)), true);
      if (!found.ok || !found.path) return found;
      const enabled = await install.enableRequiredMods(found.path);
      const { requiredMods, gameRoot } = await report.sdkModsPathInfo(found.path);
      return { ...enabled, ...(requiredMods && { requiredMods }), ...(gameRoot && { gameRoot }) };
    },
  });
}
