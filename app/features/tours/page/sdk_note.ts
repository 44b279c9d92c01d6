/** Whether the game is ready for the application, in the texts that say it together. */

import type { SdkModsReply } from "../../game_files/shared/index.ts";

const MANAGER = "oak2-mod-manager v0.3";

function findings(found: SdkModsReply | undefined): string {
  if (!found?.ok) {
    return `Could not verify your SDK install yet — open Updates and install ${MANAGER} if needed.`;
  }
  if (!found.oak2Present && !found.hasOak2 && !found.sdkPresent) {
    return "oak2-mod-manager was not detected. Use Updates → Install SDK Manager (or open the install guide).";
  }
  return found.zorvInstalled || found.hasZorv
    ? "SDK mod detected."
    : "ZORV .sdkmod is not installed yet — use Updates → Install / Update SDK Mod.";
}

export const sdkNote = (found: SdkModsReply | undefined): string[] => [
  `Required: ${MANAGER}.`,
  findings(found),
];
