/** What to do about a game that runs an older mod than the one that belongs to this application. */

import { messageOf } from "../../shared/errors.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { bridgeState } from "../game/bridge_state.ts";

export const SDK_INSTALL_RESTART_HINT =
  "Open Updates → Install/Update SDK Mod, then fully restart Borderlands 4 so the bridge loads the new .sdkmod.";

/** What is read here of the report on the installed versions. */
interface SdkVersions {
  /** The mod that belongs to this application. */
  sdkmodVersion?: string;
  packageVersion?: string;
  installedSdkmod?: { message?: string; status?: string };
}

/** The mod in the game's folder is not the one that belongs to this application. */
export const sdkModNeedsAttention = ({ installedSdkmod }: SdkVersions): boolean =>
  ["different", "missing"].includes(installedSdkmod?.status ?? "");

/** Gives the check that goes along with each delivery. It stops none. */
export const warnOfOldMod = (versionInfo: () => Promise<SdkVersions>) => async (): Promise<void> => {
  try {
    const versions = await versionInfo();
    const running = String(bridgeState.bridgeDiagnostics.zorv_mod_version ?? "");
    const warnings = modWarnings(versions, running, sdkModNeedsAttention(versions));
    for (const warning of warnings) appendActivity(warning);
  } catch (error) {
    console.warn(`[ZORV] The installed versions could not be read: ${messageOf(error)}`);
  }
};

export function modWarnings(versions: SdkVersions, reported: string, needsAttention: boolean): string[] {
  const running = reported.trim();
  const expected = versions.sdkmodVersion?.trim() || versions.packageVersion?.trim();
  const warnings: string[] = [];
  if (needsAttention) {
    warnings.push(versions.installedSdkmod?.message || "Installed SDK mod does not match this app build.");
  }
  if (expected && !running) {
    warnings.push(
      `Bridge did not report zorv_mod_version (app expects ${expected}). Delivery will still proceed.`,
    );
  } else if (expected && compareSemver(running, expected) < 0) {
    warnings.push(`In-game SDK mod may be outdated (bridge reports ${running}; app expects ${expected}).`);
  }
  return warnings.map((warning) => `${warning} ${SDK_INSTALL_RESTART_HINT}`);
}

/** 1 for a newer first version, -1 for an older one. What follows a "-" does not count. */
export function compareSemver(first: string, second: string): number {
  const [left, right] = [versionNumbers(first), versionNumbers(second)];
  for (let at = 0; at < Math.max(left.length, right.length); at++) {
    const difference = (left[at] ?? 0) - (right[at] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}

const versionNumbers = (version: string): number[] =>
  version
    .replace(/-.*/s, "")
    .split(".")
    .map((part) => Number(part) || 0);

const OLD_MOD_FAILURE = /base85 may be corrupt|digit 0 vs letter o|serial resolve failed/i;
const NAMES_THE_REMEDY = /install\/update sdk mod|bundled sdk mod/i;

/** An old mod can't read newer items, and says so in words that send the user to look at the item. */
export function annotateDeliveryFailureMessage(message: string): string {
  const text = message.trim();
  const helps = OLD_MOD_FAILURE.test(text) && !NAMES_THE_REMEDY.test(text);
  return helps ? `${text} ${SDK_INSTALL_RESTART_HINT}` : text;
}
