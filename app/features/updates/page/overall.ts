/** The one line that most players read: whether there is something to do, and the click that does it. */

import { isNewerPublicVersion } from "../../../shared/public_versions.ts";
import type { UpdateState } from "../shared/update_state.ts";
import {
  dashboardCopies,
  FAILED_INSTALL,
  isOlderMod,
  olderModText,
  percentOf,
  remoteAppVersion,
} from "./update_notice.ts";
import type { UpdateReport } from "./versions.ts";

/** The requests that it may lead to, by what the button says. */
const STEPS = {
  check: "Check Again",
  download: "Download Update",
  install: "Restart and Install",
  openInstaller: "Open Installer",
  browse: "Browse Folder",
  detect: "Choose the Running Game",
  installManager: "Install SDK Manager",
  getSdk: "Get required SDK",
  installMod: "Install / Update SDK Mod",
};

export type Step = keyof typeof STEPS;

export const labelOf = (step: Step): string => STEPS[step];

interface Overall {
  /** Green for what is well, golden for what is to be done. */
  kind: "" | "good" | "todo";
  title: string;
  text: string;
  step?: Step;
}

interface Known {
  report: UpdateReport | null;
  state: UpdateState | null;
  /** The last check has told which version is the newest. */
  isChecked: boolean;
  /** The version of the mod that the running game has told; empty without one. */
  runningMod: string;
}

export function overall({ report, state, isChecked, runningMod }: Known): Overall {
  if (!report || !state) return { kind: "", title: "Checking for updates…", text: "" };
  const found = appStep(report, state) ?? gameStep(report, state, runningMod);
  if (found) return found;
  if (!isChecked && state.status !== "none") {
    return state.status === "error" ? failure(state) : { kind: "", title: "Checking for updates…", text: "" };
  }
  return {
    kind: "good",
    title: "Everything is up to date",
    text: `Brassfern ${report.appVersion} and the game side belong together.`,
  };
}

const failure = ({ message, error }: UpdateState): Overall => ({
  kind: "",
  title: message,
  text: error,
  step: "check",
});

function appStep(report: UpdateReport, state: UpdateState): Overall | undefined {
  const { status } = state;
  if (status === "downloaded") {
    return { kind: "todo", title: "Desktop App Update Ready", text: state.message, step: "install" };
  }
  if (status === "progress") {
    return { kind: "todo", title: "Downloading Desktop App Update", text: percentOf(state) };
  }
  const latest = remoteAppVersion(report, state);
  if (!report.updateAvailable && !isNewerPublicVersion(latest, report.appVersion)) return undefined;
  // What was to be done has failed. An updater that is not there has never heard of a release.
  if (status === "error" && state.updateInfo) return failure(state);
  const newer = `A newer desktop app is available: ${report.appVersion} → ${latest}`;
  // While it looks once more, what it has found before still holds.
  const canDownload = status === "available" || status === "checking";
  if (canDownload && state.failedInstall) {
    return { kind: "todo", title: FAILED_INSTALL, text: state.failedInstall, step: "download" };
  }
  return {
    kind: "todo",
    title: "Update Available",
    text: canDownload ? newer : `${newer}. This build can't update itself.`,
    step: canDownload ? "download" : "openInstaller",
  };
}

const NOT_FOUND =
  "Could not auto-detect Borderlands 4 from Steam, Epic Games Launcher, Legendary, or Heroic. Browse to the game folder, OakGame\\Binaries\\Win64, or sdk_mods. Typical Epic path: C:\\Program Files\\Epic Games\\Borderlands4";

/** What the player has to see to himself, of all that may be the matter with the dashboard. */
const DASHBOARD_TROUBLE = ["unknown-pak", "extra-dashboard", "restart-required"];

function gameStep(report: UpdateReport, state: UpdateState, runningMod: string): Overall | undefined {
  const { sdkTarget, oak2, requiredMods, installedSdkmod, shiftIntegration, loadedSdk } = report;
  const { integration, dashboard } = state;
  if (!sdkTarget.ok) {
    const isChoice = (sdkTarget.candidates?.length ?? 0) > 1;
    const { message } = sdkTarget;
    if (isChoice) return { kind: "todo", title: "Which game do you play?", text: message };
    // Of a folder that was chosen, it says more.
    const text = sdkTarget.path ? message : NOT_FOUND;
    return { kind: "todo", title: "Borderlands 4 not found", text, step: "browse" };
  }
  if (sdkTarget.runningMismatch) {
    return { kind: "todo", title: "Another game is running", text: loadedSdk.message, step: "detect" };
  }
  if (loadedSdk.status === "wrong_installation") {
    const text =
      "The running game did not load the mod of the chosen folder. Choose that game's folder, or close it and start the chosen one.";
    return { kind: "todo", title: "The game has loaded another SDK", text, step: "browse" };
  }
  if (integration?.status === "pending") {
    return { kind: "todo", title: "The game's files wait for an update", text: integration.message };
  }
  const managerText = oak2?.message || "oak2-mod-manager v0.3 not found. Use Install SDK Manager.";
  if (report.refusesSdkManager) {
    return { kind: "todo", title: "SDK manager is incomplete", text: managerText, step: "getSdk" };
  }
  if (!report.oak2Present) {
    return { kind: "todo", title: "SDK manager missing", text: managerText, step: "installManager" };
  }
  const mending = { kind: "todo", title: "SDK Mod Needs Attention", step: "installMod" } as const;
  if (installedSdkmod.status !== "current") return { ...mending, text: installedSdkmod.message };
  if (!requiredMods?.allInstalled || !requiredMods.allEnabled) {
    return { ...mending, text: requiredMods?.message ?? "" };
  }
  const shift = { kind: "todo", title: "SHiFT Integration Needs Attention" } as const;
  const copies = dashboardCopies(report);
  if (copies) return { ...shift, text: copies };
  if (shiftIntegration.status === "attention") {
    return { ...mending, ...shift, text: shiftIntegration.message };
  }
  // Damaged settings, as a rule: they keep every installation out until the player has mended them.
  if (shiftIntegration.status === "unverified") return { ...shift, text: shiftIntegration.message };
  if (dashboard && DASHBOARD_TROUBLE.includes(dashboard.status)) {
    return { ...shift, text: dashboard.message };
  }
  // One that the player has is never replaced by ours. If the game answers, it is new enough.
  if (!report.hasOak2 && !runningMod) {
    return { kind: "todo", title: "SDK manager is too old", text: managerText, step: "getSdk" };
  }
  if (integration?.status === "attention") {
    return { kind: "todo", title: "Game Integration Needs Attention", text: integration.message };
  }
  const restart = { kind: "todo", title: "Restart Borderlands 4" } as const;
  if (loadedSdk.status === "restart_required") return { ...restart, text: loadedSdk.message };
  if (isOlderMod(report, runningMod)) return { ...restart, text: olderModText(report, runningMod) };
  return undefined;
}
