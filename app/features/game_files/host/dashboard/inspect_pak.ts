import { basename, join } from "node:path";
import { sha256File } from "../../../../host/files/sha256_file.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type { ShiftIntegrationStatus } from "../../shared/index.ts";
import { isThere, PAKS, SDK_MODS } from "../game_root.ts";
import { readModEnabledState } from "../install/mod_settings.ts";
import { COMPANION, digestsOf, installedIn, OUR_PAK } from "./bundle.ts";
import { filesBelow } from "./files_below.ts";

/** As Windows names them. */
const FURTHER_COPY = new RegExp(`^${OUR_PAK.replace(".pak", "( ?\\(\\d+\\))?\\.pak")}$`, "i");

/** Whether what is installed is what ships. Never fails. */
export async function inspectPak(bundleRoot: string, gameRoot: string): Promise<ShiftIntegrationStatus> {
  try {
    const shipped = await digestsOf(bundleRoot);
    const places = installedIn(gameRoot);
    const inspect = async (kind: keyof typeof places) => {
      const path = places[kind];
      const sha256 = (await isThere(path)) ? await sha256File(path) : "";
      return { path, sha256, matches: sha256 === shipped[kind] };
    };
    const files = { pak: await inspect("pak"), companion: await inspect("companion") };
    const { settings, error } = await readModEnabledState(join(gameRoot, SDK_MODS), COMPANION);
    if (error) throw new Error(error);
    const enabled = settings?.enabled === true;
    const paks = await filesBelow(join(gameRoot, PAKS), "SHiFT PAK conflict scan exceeded its limit.");
    const conflicts = paks.filter(
      (path) => FURTHER_COPY.test(basename(path)) && path.toLowerCase() !== places.pak.toLowerCase(),
    );

    const possible: [boolean, string][] = [
      [!files.pak.matches, "SHiFT PAK is missing or differs from this app"],
      [!files.companion.matches, "SHiFT companion is missing or differs from this app"],
      [!enabled, "SHiFT companion is disabled"],
      [conflicts.length > 0, "additional SHiFT PAK copies may override the bundled file"],
    ];
    const problems = possible.filter(([isSo]) => isSo).map(([, text]) => text);
    const found = { files, enabled, conflicts };
    return problems.length
      ? {
          ok: false,
          status: "attention",
          ...found,
          message: `${problems.join("; ")}. Check the listed files in Updates before testing settings or background play.`,
        }
      : {
          ok: true,
          status: "current",
          ...found,
          message:
            "SHiFT PAK and companion match this app and the companion is enabled. Loaded page identity still requires a fresh game session.",
        };
  } catch (error) {
    const message = `SHiFT integration could not be verified: ${messageOf(error)}`;
    return { ok: false, status: "unverified", conflicts: [], message };
  }
}
