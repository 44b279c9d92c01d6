/** What a check has found, in the one sentence that answers the click. */

import type { CheckUpdatesResult } from "../shared/update_operations.ts";
import type { UpdateState } from "../shared/update_state.ts";
import { percentOf } from "./update_notice.ts";

/** An updater that could not be loaded says why in both. */
export const failureOf = ({ message, error }: UpdateState): string =>
  message.includes(error) ? message : `${message} ${error}`;

interface Found {
  message: string;
  isPartial: boolean;
}

const found = (message: string, isPartial = true): Found => ({ message, isPartial });

function told(reply: CheckUpdatesResult): Found {
  const { updater, appVersion, packageVersion, remote, installedSdkmod, loadedSdk } = reply;
  const { status, message } = updater;
  if (status === "available") return found(`${message} Click Download Desktop App Update when ready.`);
  if (status === "downloaded") return found(`${message} Click Restart and Install when ready.`, false);
  if (status === "progress") return found(`${message} (${percentOf(updater)})`);
  if (status === "error") return found(failureOf(updater));
  if (reply.desktopUpdateAvailable) {
    return found(`Desktop update available: ${appVersion} -> ${remote.desktop_version}`);
  }
  if (reply.packageBuildChanged) return found(`Desktop package rebuild available for ${packageVersion}`);
  if (reply.packageUpdateAvailable) {
    return found(`SDK/resources update available: ${packageVersion} -> ${remote.package_version}`);
  }
  const current = `Desktop app is current: ${appVersion}.`;
  if (!installedSdkmod.matchesBundled || !loadedSdk) {
    return found(`${current} Selected game SDK still needs updating or checking.`);
  }
  return found(`${current} ${loadedSdk.message}`, !["current", "not_running"].includes(loadedSdk.status));
}

/** A check that has failed has words of its own. */
export const withSentence = (reply: CheckUpdatesResult): CheckUpdatesResult =>
  reply.ok ? { ...reply, ...told(reply) } : reply;
