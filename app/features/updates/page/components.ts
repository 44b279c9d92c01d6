/** Each part by itself, with its digest and its path: for whoever has to find out why something does not fit. */

import { type Kind, setLine, setTexts } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { LoadedSdkStatus, SdkModFileInfo } from "../../game_files/shared/index.ts";
import { modValue } from "./facts.ts";
import type { UpdateReport } from "./versions.ts";

const els = elementGroup({
  versionSummary: "p",
  bundledSdkVersion: "p",
  bundledSdkStatus: "p",
  installedSdkStatus: "p",
  installedSdkPath: "p",
  linuxGameUpdateStatus: "p",
  oak2StatusSummary: "p",
  oak2StatusDetail: "p",
});

const FILE_KINDS: Partial<Record<SdkModFileInfo["status"], Kind>> = {
  current: "ok",
  different: "warning",
  missing: "warning",
};
const CALM: readonly LoadedSdkStatus["status"][] = ["current", "not_running"];

/** Until the report on it is there. */
export function tellFolder(path: string): void {
  setLine(els.installedSdkStatus, "Checking the selected installation…");
  setLine(els.installedSdkPath, path ? `Selected folder: ${path}` : "No folder selected.");
}

export function drawComponents(report: UpdateReport): void {
  const { appVersion, packageVersion, sdkmodVersion, resourcesVersion, sdkRequired } = report;
  const { bundledSdkmod, installedSdkmod, linuxGameUpdate } = report;
  setLine(
    els.versionSummary,
    `App ${appVersion} | package ${packageVersion} | SDK mod ${sdkmodVersion} | resources ${resourcesVersion} | Requires ${sdkRequired}`,
  );
  setLine(els.bundledSdkVersion, `Bundled version: ${sdkmodVersion}`);
  if (bundledSdkmod.available) {
    setLine(els.bundledSdkStatus, `Bundled file: ready (${bundledSdkmod.sha256.slice(0, 10)})`, "ok");
  } else setLine(els.bundledSdkStatus, "Bundled file: missing from this app build.", "bad");
  drawInstalled(report);
  if (installedSdkmod.path) setLine(els.installedSdkPath, `Path: ${installedSdkmod.path}`);
  else setLine(els.installedSdkPath, "Path: not detected yet.", "warning");

  els.linuxGameUpdateStatus.hidden = !linuxGameUpdate?.message || linuxGameUpdate.status === "skipped";
  if (linuxGameUpdate) {
    const kind = linuxGameUpdate.status === "current" ? "ok" : "warning";
    setLine(els.linuxGameUpdateStatus, linuxGameUpdate.message, kind);
  }
  drawManager(report);
}

function drawInstalled({
  installedSdkmod,
  loadedSdk,
  shiftIntegration,
  desktopPriority,
}: UpdateReport): void {
  const { pak, runtime } = desktopPriority;
  const hasTrouble = !shiftIntegration.ok || !pak.ok || !CALM.includes(loadedSdk.status);
  const fileKind = FILE_KINDS[installedSdkmod.status] ?? (installedSdkmod.available ? "ok" : "warning");
  const texts = [
    installedSdkmod.message,
    loadedSdk.message,
    shiftIntegration.message,
    ...(shiftIntegration.conflicts ?? []),
    pak.ok ? "" : pak.message,
    loadedSdk.status !== "not_running" && !runtime.ok ? runtime.message : "",
  ];
  setTexts(els.installedSdkStatus, [...new Set(texts.filter(Boolean))], hasTrouble ? "warning" : fileKind);
}

function drawManager(report: UpdateReport): void {
  const { sdkTarget, oak2, hasOak2, oak2Present, requiredMods } = report;
  const partial = oak2Present
    ? "Partial oak2 install detected."
    : "oak2-mod-manager v0.3 not found. Use Install SDK Manager.";
  const otherwise = hasOak2 ? "oak2-mod-manager v0.3 detected." : partial;
  setLine(els.oak2StatusSummary, oak2?.message || sdkTarget.message || otherwise, hasOak2 ? "ok" : "warning");
  const mods = requiredMods?.mods.map((mod) => `${mod.moduleName}: ${modValue(mod)}`);
  const detail = mods?.length ? mods : ["Required mod enablement not checked yet."];
  setLine(
    els.oak2StatusDetail,
    [`display_version=${oak2?.displayVersion || "unknown"}`, ...detail].join(" · "),
  );
}
