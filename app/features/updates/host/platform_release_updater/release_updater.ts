import type { EventEmitter } from "node:events";
import type { ReleaseInfo, UpdateProgress } from "../../shared/release.ts";

export interface ReleaseUpdaterEvents {
  "checking-for-update": [];
  "update-available": [ReleaseInfo];
  "update-not-available": [ReleaseInfo];
  "download-progress": [UpdateProgress];
  "update-downloaded": [ReleaseInfo];
}

/** Puts a new version in the place of this one. Each platform has its own way; failures reject, and are no events. */
export interface ReleaseUpdater extends EventEmitter<ReleaseUpdaterEvents> {
  /** A verified update waits to be installed. */
  readonly ready: boolean;
  /** A download is running. */
  readonly busy: boolean;
  /** How many downloads have begun. Whoever waited for a check notices by it that one has begun meanwhile. */
  readonly revision: number;
  /** The last release that it has accepted. */
  readonly info: ReleaseInfo | undefined;
  checkForUpdates(): Promise<{ updateInfo: ReleaseInfo | undefined }>;
  /** Gives what will be started. */
  downloadUpdate(): Promise<string[]>;
  /** Hands over to what installs it, and asks the application to quit. */
  quitAndInstall(): Promise<void>;
}

/** Throws where there is none. */
export function loadReleaseUpdater(): ReleaseUpdater {
  throw new Error("this version has no updater yet. Install new versions by hand.");
}
