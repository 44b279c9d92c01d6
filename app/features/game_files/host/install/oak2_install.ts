/**
 * The SDK manager, which loads mods into the game. It is another project's, in one pinned release, and goes only into a
 * game that has nothing of it: what a player has installed himself may be newer, or his own.
 */

import { join } from "node:path";
import { hasContents } from "../../../../host/files/entries.ts";
import { readWhole, readWholeText } from "../../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import type { Publisher } from "../../../../host/services/publisher.ts";
import type { Oak2Inspection, Oak2InstallResult, Oak2Markers } from "../../shared/index.ts";
import { installedIn } from "../dashboard/bundle.ts";
import { detectStoreKind, isThere, noteNameOf, PROGRAMS, SDK_MODS } from "../game_root.ts";
import { MOD_FILE } from "../shipped.ts";
import { type Backup, backupOf, changeTo, type FileChange, type Step } from "./file_changes.ts";
import {
  OAK2_RELEASE_TAG,
  OAK2_VERSION,
  type Oak2Archive,
  type Oak2Sources,
  writeOak2LicenseNotice,
} from "./oak2_release.ts";
import { readZip } from "./zip_archive.ts";

const MARKERS: Readonly<Record<keyof Oak2Markers, string>> = {
  dsound: `${PROGRAMS}/dsound.dll`,
  unrealsdkDll: `${PROGRAMS}/Plugins/unrealsdk.dll`,
  pyunrealsdkDll: `${PROGRAMS}/Plugins/pyunrealsdk.dll`,
  unrealsdkToml: `${PROGRAMS}/Plugins/unrealsdk.toml`,
  mainPy: `${SDK_MODS}/__main__.py`,
  modsBase: `${SDK_MODS}/mods_base.sdkmod`,
  consoleModMenu: `${SDK_MODS}/console_mod_menu.sdkmod`,
};

/** Files and folders, in the archive as in the game. It may hold more, which is left out. */
const COPIED = [
  "OakGame",
  ...["__main__.py", "mods_base.sdkmod", "console_mod_menu.sdkmod", "keybinds", ".stubs", "settings"].map(
    (name) => `${SDK_MODS}/${name}`,
  ),
];
/** A player who had the SDK before may still have his own. */
const SETTINGS = `${SDK_MODS}/settings/`;

export async function inspectOak2Install(gameRoot: string, publisher: Publisher): Promise<Oak2Inspection> {
  const found = Object.entries(MARKERS).map(async ([marker, path]) => [
    marker,
    await isThere(join(gameRoot, path)),
  ]);
  const markers: Oak2Markers = Object.fromEntries(await Promise.all(found));
  const { consoleModMenu: _, ...needed } = MARKERS;
  const areWhole = Object.values(needed).map((path) => hasContents(join(gameRoot, path)));
  const present = (await Promise.all(areWhole)).every(Boolean);
  const toml = await readWholeText(join(gameRoot, MARKERS.unrealsdkToml)).catch(() => "");
  const displayVersion = parseOak2DisplayVersion(toml);
  const versionOk = oak2VersionLooksLikeRequired(displayVersion);

  let message = "oak2-mod-manager was not detected in this Borderlands 4 folder.";
  if (present && versionOk) message = `oak2-mod-manager detected: ${displayVersion}.`;
  else if (present) {
    message = `SDK files were found, but display_version is "${displayVersion || "unknown"}" (need ${OAK2_RELEASE_TAG}).`;
  } else if (markers.unrealsdkDll || markers.mainPy) {
    message = `Partial SDK install detected; some oak2-mod-manager ${OAK2_RELEASE_TAG} files are missing.`;
  }
  return {
    ok: present && versionOk,
    present,
    versionOk,
    gameRoot,
    displayVersion,
    markers,
    message,
    sdkModsPath: join(gameRoot, SDK_MODS),
    requiredVersion: OAK2_VERSION,
    requiredTag: OAK2_RELEASE_TAG,
    storeKind: detectStoreKind(gameRoot),
    downloadUrl: publisher.sdkArchive,
    repoUrl: publisher.sdkProject,
    licenseUrl: publisher.sdkLicense,
    installGuideUrl: publisher.sdkGuide,
  };
}

export const parseOak2DisplayVersion = (toml: string): string =>
  /^\s*display_version\s*=\s*"([^"]+)"/m.exec(toml)?.[1]?.trim() ?? "";

export function oak2VersionLooksLikeRequired(version: string): boolean {
  const [, major, minor] = /^(\d+)\.(\d+)/.exec(version.trim()) ?? [];
  return Number(major) > 0 || Number(minor) >= 3;
}

/** Where the archive's parts go. */
export const buildOak2CopyPairs = (gameRoot: string) =>
  COPIED.map((source) => ({ source, destination: join(gameRoot, source) }));

interface Oak2Plan {
  /** Nothing may be written into this game's folder. */
  isRefused: boolean;
  steps: readonly Step[];
  /** Where they come from. */
  zipPath?: string;
  /** For when all is written. */
  result(elevated: boolean): Promise<Oak2InstallResult>;
}

interface Oak2Question {
  gameRoot: string;
  /** An installation was cut off here, so that a part of it may be ours. */
  wasCutOff: boolean;
  sources: Oak2Sources;
  archive: () => Promise<Oak2Archive>;
}

export async function planOak2({ gameRoot, wasCutOff, sources, archive }: Oak2Question): Promise<Oak2Plan> {
  const { publisher } = sources;
  const before = await inspectOak2Install(gameRoot, publisher);
  const isBare = !Object.values(before.markers).includes(true);
  const installed = noteOf(sources, gameRoot);
  // A game that was moved since has taken our mod along, but not our note. Whoever removes the mods leaves our dashboard.
  const signs = [installed, join(gameRoot, SDK_MODS, MOD_FILE), installedIn(gameRoot).pak].map(isThere);
  const mayBeOurs = isBare || wasCutOff || (!before.present && (await Promise.all(signs)).includes(true));
  const release =
    mayBeOurs &&
    (await archive().catch((error): undefined => {
      // A virus scanner may have taken it: an SDK that loads does without.
      if (!before.present) throw error;
    }));
  if (!release || !(await isOfArchive(gameRoot, release))) {
    const preserved = preservedOak2(before);
    return { isRefused: !preserved.ok, steps: [], result: async () => preserved };
  }
  const { path, bytes } = release;
  return {
    isRefused: false,
    steps: [await copyOf(bytes, gameRoot, before.present)],
    zipPath: path,
    async result(elevated) {
      const oak2 = await inspectOak2Install(gameRoot, publisher);
      const { ok, sdkModsPath, storeKind } = oak2;
      const store = storeKind === "unknown" ? "" : ` (${storeKind})`;
      const allowed = elevated ? " Used elevated copy for Program Files." : "";
      // The game has all that it needs, also where there is no room left for what we note of it.
      await writeFileWhole(installed, gameRoot).catch(() => {});
      return {
        ok,
        gameRoot,
        sdkModsPath,
        storeKind,
        oak2,
        elevated,
        zipPath: path,
        sha256: publisher.sdkArchiveSha256,
        noticePath: await writeOak2LicenseNotice(sources).catch(() => ""),
        message: ok
          ? `oak2-mod-manager ${OAK2_RELEASE_TAG} installed into ${gameRoot}${store}.${allowed}`
          : `oak2 install finished but verification failed: ${oak2.message}`,
      };
    },
  };
}

/** Says that we have installed it there: virus scanners like to take its libraries away later, and we may bring them back. */
const noteOf = ({ cacheFolder }: Oak2Sources, gameRoot: string): string =>
  join(cacheFolder, `installed-${noteNameOf(gameRoot)}`);

function preservedOak2(before: Oak2Inspection): Oak2InstallResult {
  const { present, gameRoot, sdkModsPath, displayVersion } = before;
  const message = present
    ? `Existing SDK/mod manager preserved (${displayVersion || "unrecognized build"}).`
    : "Incomplete SDK installation preserved. Repair it using its original SDK release; ZORV did not overwrite it.";
  return { ok: present, preserved: true, gameRoot, sdkModsPath, oak2: before, message };
}

/** The files of the archive that are missing or differ. In an SDK that loads, the player may have changed them himself. */
async function copyOf(archive: Buffer, gameRoot: string, onlyMissing: boolean): Promise<Step> {
  const changes: FileChange[] = [];
  /** Files that say the same share one. */
  const backups = new Map<string, Backup>();
  for (const [name, contents] of readZip(archive)) {
    if (!COPIED.some((part) => name === part || name.startsWith(`${part}/`))) continue;
    const path = join(gameRoot, name);
    if (onlyMissing && (await hasContents(path))) continue;
    const [change] = await changeTo(path, contents);
    if (!change) continue;
    const { before } = change;
    if (before && name.startsWith(SETTINGS)) continue;
    changes.push(change);
    if (!before?.length) continue;
    const backup = await backupOf(gameRoot, "sdk", before, "bak");
    backups.set(backup.path, backup);
  }
  const changed = (path: string) => `${path} changed during installation; installation stopped.`;
  return { backups: [...backups.values()], changes, changed, undo: true };
}

/** Whether every marker that is there comes from this archive. */
async function isOfArchive(gameRoot: string, { bytes }: Oak2Archive): Promise<boolean> {
  const files = readZip(bytes);
  const same = Object.values(MARKERS).map(async (path) => {
    const present = await readWhole(join(gameRoot, path)).catch(() => undefined);
    return !present?.length || files.get(path)?.equals(present);
  });
  return (await Promise.all(same)).every(Boolean);
}
