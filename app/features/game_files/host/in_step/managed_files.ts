/** The files in the game's folder that follow the application's version, and what there is to change about them. */

import { join } from "node:path";
import { isLink } from "../../../../host/files/entries.ts";
import { sha256File } from "../../../../host/files/sha256_file.ts";
import { codeOf } from "../../../../shared/errors.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import { digestsOf, installedIn } from "../dashboard/bundle.ts";
import { SDK_MODS } from "../game_root.ts";
import type { Step } from "../install/file_changes.ts";
import { planModFile } from "../install/mod_file.ts";
import { settingsFolder } from "../install/mod_settings.ts";
import { planPak } from "../install/pak_install.ts";
import { planQuillarn } from "../install/quillarn_install.ts";
import { MOD_FILE, type Shipped } from "../shipped.ts";

/** In the order in which they are judged. */
export const MANAGED = ["sdk", "companion", "pak"] as const;

/** The digest of each file; null where there is none. */
export type Identities = Record<(typeof MANAGED)[number], string | null>;

export const placesIn = (gameRoot: string) => ({
  sdk: join(gameRoot, SDK_MODS, MOD_FILE),
  ...installedIn(gameRoot),
});

export async function shippedIdentities({ modFile, dashboard }: Shipped): Promise<Identities> {
  return { sdk: await sha256File(modFile), ...(await digestsOf(dashboard)) };
}

interface ManagedPlan {
  /** What belongs there. */
  shipped: Identities;
  /** What is there. */
  installed: Identities;
  steps: readonly Step[];
}

/** All but the spawning mod, which judges by itself what it may replace. */
export async function planManaged(source: Shipped, gameRoot: string): Promise<ManagedPlan> {
  try {
    const shipped = await shippedIdentities(source);
    const { step: pak } = await planPak(source.dashboard, gameRoot, { keepSettings: true });
    const { step: mod } = await planModFile(source.modFile, join(gameRoot, SDK_MODS));
    const changes = [...pak.changes, ...mod.changes];
    const places = placesIn(gameRoot);
    const installed = { ...shipped };
    for (const file of MANAGED) {
      const change = changes.find(({ path }) => path === places[file]);
      if (change) installed[file] = change.before ? await sha256(change.before) : null;
    }
    return { shipped, installed, steps: [pak, mod] };
  } catch (error) {
    // What may be missing in the game's folder is no error.
    if (codeOf(error) !== "ENOENT") throw error;
    throw new Error("A bundled game component is missing. Repair the desktop package.", { cause: error });
  }
}

export const planSpawningMod = ({ quillarn, publisher }: Shipped, gameRoot: string): Promise<Step> =>
  planQuillarn(quillarn, join(gameRoot, SDK_MODS, "Quillarn"), publisher.earlierQuillarnSha256);

/** Nobody looks when an update writes by itself: a link must not lead it out of the game's folder. */
export async function refuseLinks(gameRoot: string): Promise<void> {
  const sdkMods = join(gameRoot, SDK_MODS);
  const places = [...Object.values(placesIn(gameRoot)), settingsFolder(sdkMods), join(sdkMods, "Quillarn")];
  for (const place of places) {
    let at = gameRoot;
    for (const name of place.slice(gameRoot.length + 1).split("/")) {
      at = join(at, name);
      if (await isLink(at)) {
        throw new Error(
          `Setup preserved the symbolic link ${at}. Review the game folder before repairing it.`,
        );
      }
    }
  }
}
