import { EventEmitter } from "node:events";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { namesIn } from "../../../../host/files/entries.ts";
import { isNewerPublicVersion } from "../../../../shared/public_versions.ts";
import type { ReleaseInfo, UpdateProgress } from "../../shared/release.ts";
import { downloadVerified } from "./download_verified.ts";
import { fetchRelease, type ReleaseSource } from "./release_feed.ts";

export interface ReleaseUpdaterEvents {
  "checking-for-update": [];
  "update-available": [ReleaseInfo];
  "update-not-available": [ReleaseInfo];
  "download-progress": [UpdateProgress];
  "update-downloaded": [ReleaseInfo];
}

/** Puts a new version in the place of this one. Failures reject, and are no events. */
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

/** What differs between the forms in which the application comes. */
export interface PackageInstaller {
  system: "Linux" | "Windows";
  /** Readies a verified package, so that nothing but its place is left to change; gives what will be started. */
  stage(download: string, release: ReleaseInfo): Promise<StagedUpdate>;
}

export interface StagedUpdate {
  /** What is known of the release from now on. */
  release: ReleaseInfo;
  path: string;
  /** Whether it is still there: virus scanners like to take installers away. Fails while one keeps it from us. */
  isWhole(): Promise<boolean>;
  /** Starts what installs it as soon as this process has ended. */
  handOver(): Promise<void>;
}

export interface UpdaterOptions {
  source: ReleaseSource;
  appVersion: string;
  /** The user's own files. */
  profile: string;
  quit(): void;
}

export class VerifiedUpdater extends EventEmitter<ReleaseUpdaterEvents> implements ReleaseUpdater {
  busy = false;
  revision = 0;
  info: ReleaseInfo | undefined;
  private staged: StagedUpdate | undefined;
  /** While it is there, and for good once it has succeeded, no second one begins. */
  private handOff: Promise<void> | undefined;

  constructor(
    private readonly installer: PackageInstaller,
    private readonly options: UpdaterOptions,
  ) {
    super();
  }

  get ready(): boolean {
    return this.staged !== undefined;
  }

  async checkForUpdates(): Promise<{ updateInfo: ReleaseInfo | undefined }> {
    if (this.busy) return { updateInfo: this.info };
    const { revision } = this;
    this.emit("checking-for-update");
    const release = await fetchRelease(this.options.source);
    // What a download that has begun meanwhile tells is newer.
    if (this.busy || revision !== this.revision) return { updateInfo: this.info };
    if (release.version !== this.info?.version) this.staged = undefined;
    this.info = release;
    if (this.staged) this.emit("update-downloaded", release);
    else this.emit(this.isNewer(release) ? "update-available" : "update-not-available", release);
    return { updateInfo: release };
  }

  async downloadUpdate(): Promise<string[]> {
    const { system } = this.installer;
    if (this.handOff) throw new Error(`${system} update installation is already starting.`);
    if (this.busy) throw new Error("An update is already downloading.");
    this.busy = true;
    this.staged = undefined;
    this.revision++;
    try {
      const release = this.info ?? (await fetchRelease(this.options.source));
      if (!this.isNewer(release)) throw new Error(`No newer ${system} release is available.`);
      const folder = join(this.options.profile, "updates");
      await removeUnused(folder, "download-");
      const download = await downloadVerified(release.selected, folder, {
        onProgress: (progress) => this.emit("download-progress", progress),
      });
      this.staged = await this.installer.stage(download, release);
      this.info = this.staged.release;
      this.emit("update-downloaded", this.info);
      return [this.staged.path];
    } finally {
      this.busy = false;
    }
  }

  quitAndInstall(): Promise<void> {
    this.handOff ??= this.install().catch((error) => {
      this.handOff = undefined;
      throw error;
    });
    return this.handOff;
  }

  private async install(): Promise<void> {
    if (this.busy) throw new Error(`Wait for the ${this.installer.system} update download to finish.`);
    if (!this.staged) throw new Error("Download and verify the update first.");
    const { release, isWhole, handOver } = this.staged;
    // What installs it would find out only when we have ended.
    if (!(await isWhole())) {
      this.staged = undefined;
      this.emit("update-available", release);
      throw new Error(
        "The downloaded update is gone or has changed. A virus scanner may have taken it. Download it again.",
      );
    }
    await handOver();
    this.options.quit();
  }

  private isNewer({ version }: ReleaseInfo): boolean {
    return isNewerPublicVersion(version, this.options.appVersion);
  }
}

/** What earlier downloads have left: each is as large as the application, and nobody else would ever remove it. */
export async function removeUnused(folder: string, begins: string): Promise<void> {
  for (const name of (await namesIn(folder)).filter((name) => name.startsWith(begins))) {
    await rm(join(folder, name), { recursive: true, force: true }).catch(() => {});
  }
}
