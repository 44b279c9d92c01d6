/**
 * Stands in for what the application installs into the game's folder, in the same files: whoever publishes it puts the
 * real ones in their place, and their digests into `publisher.json`.
 */

import { createHash } from "node:crypto";
import { version } from "../../package.json";
import { pakOf, zipOf } from "./archives.ts";

const sha256 = (bytes: Buffer): string => createHash("sha256").update(bytes).digest("hex");
const json = (value: object): string => `${JSON.stringify(value, null, 2)}\n`;

const standIn = (what: string): string => `Stands in for ${what}.\n`;
const pythonStandIn = (what: string): string => `"""Stands in for ${what}."""\n`;

const PROGRAMS = "OakGame/Binaries/Win64";

const sdkManager = zipOf({
  [`${PROGRAMS}/dsound.dll`]: standIn("the library that brings the SDK into the game"),
  [`${PROGRAMS}/Plugins/unrealsdk.dll`]: standIn("the SDK"),
  [`${PROGRAMS}/Plugins/pyunrealsdk.dll`]: standIn("the SDK's Python"),
  [`${PROGRAMS}/Plugins/unrealsdk.toml`]: '[pyunrealsdk]\ndisplay_version = "0.3"\n',
  "sdk_mods/__main__.py": pythonStandIn("the SDK manager"),
  "sdk_mods/mods_base.sdkmod": zipOf({ "mods_base/__init__.py": pythonStandIn("its base") }),
  "sdk_mods/console_mod_menu.sdkmod": standIn("its menu"),
  "sdk_mods/keybinds/__init__.py": pythonStandIn("its keys"),
  "sdk_mods/.stubs/unrealsdk.pyi": pythonStandIn("the SDK's types"),
  "sdk_mods/settings/mods_base.json": json({ enabled: true }),
});

const dashboardOf = (owner: string): Buffer =>
  pakOf(standIn(`${owner} dashboard`), "../../../OakGame/Content/UX/ dashboard_controller.js");

const dashboard = dashboardOf("our");
/** Of another tool; it does not ship. */
export const competingDashboard = dashboardOf("another tool's");

const companion = zipOf({
  "VuzurEvoravevar/__init__.py": pythonStandIn("the mod that keeps the dashboard's data"),
});

/** By their paths below the application's resources. */
export const gameDataFiles: ReadonlyMap<string, string | Buffer> = new Map<string, string | Buffer>([
  ["oak2/oak2-sdk.zip", sdkManager],
  [
    "sdkmod/Plovrin.sdkmod",
    zipOf({ "Plovrin/__init__.py": pythonStandIn("the mod with the game's bridge") }),
  ],
  ["sdkmods/Quillarn/__init__.py", pythonStandIn("the spawning mod")],
  [
    "sdkmods/Quillarn/pyproject.toml",
    `[project]\nname = "Quillarn"\nversion = "1.0.0"\ndescription = "Stands in for the spawning mod."\n`,
  ],
  ["sdkmods/Quillarn/LICENSE", standIn("the spawning mod's licence")],
  ["afk_shift/pakchunk90-Windows_90_P.pak", dashboard],
  ["afk_shift/VuzurEvoravevar.sdkmod", companion],
  ["afk_shift/manifest.json", json({ sha256: sha256(dashboard), companion_sha256: sha256(companion) })],
  [
    "releases/latest.json",
    json({
      package_version: version,
      app_version: version,
      desktop_version: version,
      // The mod and the data have versions of their own.
      sdkmod_version: "pending",
      resources_version: "pending",
    }),
  ],
]);

/** What `publisher.json` has to say of them. */
export const gameDataDigests = {
  sdkArchiveSha256: sha256(sdkManager),
  competingDashboardSha256: sha256(competingDashboard),
};
