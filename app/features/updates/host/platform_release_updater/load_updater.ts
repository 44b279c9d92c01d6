import { handOffFolders } from "./failed_update.ts";
import { linuxInstaller } from "./linux_installer.ts";
import {
  type PackageInstaller,
  type ReleaseUpdater,
  type UpdaterOptions,
  VerifiedUpdater,
} from "./release_updater.ts";
import { windowsInstaller } from "./windows_installer.ts";

/** The one for the form in which this application has come. Throws where there is none. */
export function loadReleaseUpdater(options: UpdaterOptions): ReleaseUpdater {
  const { platform, execPath: executable, env } = process;
  const handOffs = handOffFolders(options.profile, options.appVersion);
  const installers: Partial<Record<NodeJS.Platform, () => PackageInstaller>> = {
    linux: () => linuxInstaller({ executable, appImage: env.APPIMAGE || undefined, handOffs }),
    win32: () => windowsInstaller({ executable, handOffs }),
  };
  const installer = installers[platform]?.();
  if (!installer) throw new Error("No ZORV update package is available for this platform.");
  return new VerifiedUpdater(installer, options);
}
