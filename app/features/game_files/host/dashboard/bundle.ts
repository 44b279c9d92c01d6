/** The dashboard: an archive of the game's content, with a mod that keeps its data. A manifest has the digests of both. */

import { join } from "node:path";
import { readWholeText } from "../../../../host/files/held_files.ts";
import { parseJsonText } from "../../../../shared/json_text.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { PAKS, SDK_MODS } from "../game_root.ts";

export const OUR_PAK = "pakchunk90-Windows_90_P.pak";
/** Of another tool. The game would show that one in place of ours. */
export const COMPETING_PAK = "pakchunk91-Windows_91_P.pak";

export const COMPANION = "VuzurEvoravevar";

type DashboardFiles = Record<"pak" | "companion", string>;

export const filesIn = (bundleRoot: string): DashboardFiles => ({
  pak: join(bundleRoot, OUR_PAK),
  companion: join(bundleRoot, `${COMPANION}.sdkmod`),
});

export const installedIn = (gameRoot: string): DashboardFiles => ({
  pak: join(gameRoot, PAKS, OUR_PAK),
  companion: join(gameRoot, SDK_MODS, `${COMPANION}.sdkmod`),
});

export async function digestsOf(bundleRoot: string): Promise<DashboardFiles> {
  const manifest = parseJsonText(await readWholeText(join(bundleRoot, "manifest.json")));
  const { sha256, companion_sha256 } = recordOf(manifest);
  const digests = { pak: String(sha256), companion: String(companion_sha256) };
  if (!Object.values(digests).every((digest) => /^[0-9a-f]{64}$/.test(digest))) {
    throw new Error("SHiFT bundle manifest is incomplete.");
  }
  return digests;
}
