import { dirname, join } from "node:path";
import { MOD_FILE, readShipped } from "../shipped.ts";
import { backupOf, changeTo, type Step } from "./file_changes.ts";

interface ModFilePlan {
  step: Step;
  /** Where the old file is kept; empty when there is none. */
  backup: string;
}

/** The player's own file under our name may be a newer one, so it is kept. */
export async function planModFile(source: string, sdkMods: string): Promise<ModFilePlan> {
  const changes = await changeTo(join(sdkMods, MOD_FILE), await readShipped(source));
  const before = changes[0]?.before;
  const kept = before && (await backupOf(dirname(sdkMods), "mods", before, "sdkmod"));
  const changed = (path: string) => `${path} changed during installation; installation stopped.`;
  return { step: { changes, changed, backups: kept ? [kept] : [] }, backup: kept?.path ?? "" };
}
