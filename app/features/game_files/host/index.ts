import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { printJson } from "../../../host/log.ts";
import { createDesktopPriority } from "./desktop_priority.ts";
import { bl4GameRootCandidates } from "./game_folders.ts";
import { createSdkLog, sdkLogHandlers } from "./sdk_log.ts";

export { readTextTail } from "./sdk_log.ts";

export function gameFiles({ bridge }: HostCore) {
  const sdkLog = createSdkLog({
    override: process.env.ZORV_UNREALSDK_LOG,
    gameFolders: bl4GameRootCandidates,
  });
  const desktopPriority = createDesktopPriority({ request: bridge.request });
  return {
    sdkLog,
    handlers: [sdkLogHandlers(sdkLog)],
    modes: {
      async install() {
        printJson({ ok: false, message: "This version can't install the game-side mods yet." }, 2);
        return 2;
      },
    },
    start: desktopPriority.start,
    hold: desktopPriority.stop,
  } satisfies HostFeature & { sdkLog: unknown };
}
