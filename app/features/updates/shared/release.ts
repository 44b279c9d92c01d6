/** One file of a release, as the feed declares it. */
export interface ReleaseAsset {
  name: string;
  size: number;
  /** "sha256:" and its digits in lower case. */
  digest: string;
  browser_download_url: string;
}

/** The newest release, as far as it concerns this computer. */
export interface ReleaseInfo {
  version: string;
  tag: string;
  installer: ReleaseAsset;
  portable: ReleaseAsset;
  /** The one of the two from which this installation updates itself. */
  selected: ReleaseAsset;
  /** A page for people. */
  releaseUrl: string;
  /** What is started after the update, where the updater knows it. */
  installPath?: string;
}

export interface UpdateProgress {
  /** From 0 to 100, with fractions. */
  percent: number;
  transferred: number;
  total: number;
}

/** Describes a build. Another version may have written it: anything may be missing. */
export interface LocalReleaseManifest {
  package_version?: string;
  app_version?: string;
  desktop_version?: string;
  sdkmod_version?: string;
  resources_version?: string;
  sdk_required?: string;
  sdk_required_url?: string;
  release_url?: string;
  download_url?: string;
  desktop_installer_download_url?: string;
  manual_zip_download_url?: string;
  external_exe_sha256?: string;
  sdkmod_sha256?: string;
  ui_layout_sha256?: string;
  portable_zip_sha256?: string;
  legacy_tkinter_zip_sha256?: string;
  beta_zip_sha256?: string;
}
