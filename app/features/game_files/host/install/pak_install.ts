import { basename, join } from "node:path";
import { readWhole } from "../../../../host/files/held_files.ts";
import { messageOf, noneIfMissing } from "../../../../shared/errors.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import type { PakInstallResult } from "../../shared/index.ts";
import { COMPANION, digestsOf, filesIn, installedIn } from "../dashboard/bundle.ts";
import { SDK_MODS } from "../game_root.ts";
import { readShipped } from "../shipped.ts";
import { type Backup, backupOf, changeTo, type FileChange, type Step } from "./file_changes.ts";
import { planEnabled, settingsFile, settingsFolder } from "./mod_settings.ts";

interface PakPlan {
  step: Step;
  /** For when all is written. */
  result: PakInstallResult;
}

/**
 * The dashboard with its mod, which it switches on unless the player's choice is to stay. Whatever stands in their place
 * is replaced, and kept.
 */
export async function planPak(
  bundleRoot: string,
  gameRoot: string,
  { keepSettings = false } = {},
): Promise<PakPlan> {
  const digests = await digestsOf(bundleRoot);
  const shipped = filesIn(bundleRoot);
  const places = installedIn(gameRoot);
  const plan = async (kind: keyof typeof shipped, failure: string): Promise<FileChange[]> => {
    const contents = await readShipped(shipped[kind]);
    if ((await sha256(contents)) !== digests[kind]) throw new Error(failure);
    return changeTo(places[kind], contents);
  };
  const sdkMods = join(gameRoot, SDK_MODS);
  const path = settingsFile(sdkMods, COMPANION);
  const pak = await plan("pak", "Bundled AFK SHiFT PAK failed verification.");
  const companion = await plan("companion", "Bundled SHiFT storage companion failed verification.");
  const settings = keepSettings
    ? []
    : await planEnabled(sdkMods, COMPANION).catch((error) => {
        throw new Error(`Invalid SHiFT companion settings; existing file preserved. ${messageOf(error)}`);
      });

  const backups: Backup[] = [];
  /** Gives where the old contents are kept; empty when there are none. */
  const keep = async (before: Uint8Array | undefined, extension: string): Promise<string> => {
    if (!before) return "";
    const backup = await backupOf(gameRoot, "afk-shift", before, extension);
    backups.push(backup);
    return backup.path;
  };
  const result: PakInstallResult = {
    installed: true,
    unchanged: !pak.length && !companion.length,
    destination: places.pak,
    companionDestination: places.companion,
    backup: await keep(pak[0]?.before, "pak"),
    companionBackup: await keep(companion[0]?.before, "sdkmod"),
    // Also when they say already that it is on.
    settingsBackup: keepSettings ? "" : await keep(await readWhole(path).catch(noneIfMissing), "json"),
    enabled: {
      ok: true,
      path: sdkMods,
      settingsDir: settingsFolder(sdkMods),
      mods: [{ moduleName: COMPANION, label: COMPANION, path, enabled: true }],
      message: `Enabled ${COMPANION} via sdk_mods/settings/*.json.`,
    },
  };
  const changed = (file: string) =>
    `SHiFT ${basename(file)} changed during installation; installation stopped.`;
  return { step: { backups, changes: [...pak, ...companion, ...settings], undo: true, changed }, result };
}
