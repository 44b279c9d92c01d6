import { join } from "node:path";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { log } from "../../../host/log.ts";
import { readPublisher } from "../../../host/services/publisher.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { GameSide } from "../../game_files/host/index.ts";
import { updateNotifications } from "../shared/update_operations.ts";
import { migrateLegacyShortcut } from "./legacy_shortcut_migration.ts";
import { handOffFolders, IN_USE, isReplaced, lastFailure } from "./platform_release_updater/failed_update.ts";
import { loadReleaseUpdater } from "./platform_release_updater/load_updater.ts";
import { createSelfUpdate, probeUpdater } from "./self_update.ts";
import { smokeRun } from "./smoke_run.ts";
import { versionReport } from "./version_info.ts";
import { windowsShortcuts } from "./windows_shortcuts.ts";

async function leadShortcutHere(app: Parameters<typeof migrateLegacyShortcut>[0]["app"]): Promise<void> {
  const result = await migrateLegacyShortcut({ app, shell: windowsShortcuts() });
  if (result.status !== "skipped") log(JSON.stringify(result), "[ZORV Shortcut Migration]");
}

export function updates(core: HostCore, gameSide: GameSide) {
  const { appVersion, packaged, services, appResources, requestBridge, profile } = core;
  const { downloadPage, sdkGuide } = readPublisher(core.resources);
  const notify = core.notifier.speaker(updateNotifications);
  const source = { downloads: services.downloads, downloadPage };
  const selfUpdate = createSelfUpdate({
    packaged,
    source,
    loadUpdater: () => loadReleaseUpdater({ source, appVersion, profile, quit: core.leave }),
    localVersionInfo: versionReport({
      appVersion,
      packaged,
      sdkGuide,
      gameSide,
      requestBridge,
      manifest: join(appResources, "releases", "latest.json"),
    }),
    isBorderlandsRunning: gameSide.isBorderlandsRunning,
    hasUnsaved: core.window.hasUnsaved,
    changed: (state) => notify("onUpdateState", state),
  });
  const whyNotInstalled = async () =>
    (await isReplaced(core.resources, appVersion))
      ? IN_USE
      : lastFailure(handOffFolders(profile, appVersion));
  const tellFailedInstall = async () => {
    const failedInstall = await whyNotInstalled().catch(messageOf);
    if (failedInstall) selfUpdate.updateState({ failedInstall });
  };
  const probe = () => probeUpdater(selfUpdate, packaged, process.platform);
  return {
    /** For whoever else has something to tell in the one record. */
    updateState: selfUpdate.updateState,
    handlers: [selfUpdate.handlers],
    modes: { smoke: () => smokeRun({ appVersion, packaged, updater: probe() }) },
    start: selfUpdate.configureAutoUpdater,
    opened() {
      void leadShortcutHere({ packaged, version: appVersion, profile });
      return tellFailedInstall();
    },
    // What installs an update does so at its end. If an impatient player was faster, this version runs already.
    launchedAgain: tellFailedInstall,
  } satisfies HostFeature & Record<string, unknown>;
}
