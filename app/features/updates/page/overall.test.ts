import assert from "node:assert/strict";
import { test } from "node:test";
import type { UpdateState } from "../shared/update_state.ts";
import { overall } from "./overall.ts";
import { updateNoticeInfo } from "./update_notice.ts";
import type { UpdateReport } from "./versions.ts";

const WELL = {
  appVersion: "1.0.0",
  packageVersion: "1.0.0",
  sdkmodVersion: "1.0.0",
  sdkTarget: { ok: true, message: "" },
  oak2: { message: "" },
  hasOak2: true,
  oak2Present: true,
  requiredMods: { allInstalled: true, allEnabled: true },
  installedSdkmod: { status: "current", message: "" },
  shiftIntegration: { status: "current", message: "" },
  loadedSdk: { status: "current", message: "" },
};
const COPIES = {
  shiftIntegration: {
    status: "attention",
    message: "There are copies.",
    files: { pak: { matches: true }, companion: { matches: true } },
    enabled: true,
    conflicts: ["copy (1).pak"],
  },
};
const NEWER = { desktopUpdateAvailable: true, updateAvailable: true, remote: { desktop_version: "1.1.0" } };
const OLD_MOD = { installedSdkmod: { status: "different", message: "It differs." } };
const FAILED_DOWNLOAD = { status: "error", message: "The download failed.", updateInfo: {} };
const idle = { status: "unavailable", message: "", updateInfo: null, progress: null, error: "" };

const reportOf = (more: object) => ({ ...WELL, ...more }) as unknown as UpdateReport;
const stateOf = (more: object) => ({ ...idle, ...more }) as UpdateState;

test("the one line names what comes first, and the click that does it", () => {
  const cases: [report: object, state: object, runningMod: string, title: string, step?: string][] = [
    [{}, {}, "", "Everything is up to date"],
    [{}, {}, "0.9.0", "Restart Borderlands 4"],
    [NEWER, {}, "", "Update Available", "openInstaller"],
    [NEWER, { status: "available" }, "", "Update Available", "download"],
    [NEWER, { status: "checking" }, "", "Update Available", "download"],
    // Somebody else has asked for it, such as a phone.
    [{}, { status: "available", updateInfo: { version: "1.1.0" } }, "", "Update Available", "download"],
    [
      NEWER,
      { status: "available", failedInstall: "The disk is full." },
      "",
      "The last update failed.",
      "download",
    ],
    [NEWER, { status: "progress", progress: { percent: 42.25 } }, "", "Downloading Desktop App Update"],
    [{ ...NEWER, ...OLD_MOD }, { status: "downloaded" }, "", "Desktop App Update Ready", "install"],
    [NEWER, FAILED_DOWNLOAD, "", "The download failed.", "check"],
    [OLD_MOD, { status: "error", message: "The check failed." }, "", "SDK Mod Needs Attention", "installMod"],
    // Without an updater, versions can be compared all the same.
    [{}, { status: "error", message: "No updater." }, "", "Everything is up to date"],
    [NEWER, { status: "error", message: "No updater." }, "", "Update Available", "openInstaller"],
    [{ hasOak2: false, oak2Present: false }, {}, "", "SDK manager missing", "installManager"],
    [
      { hasOak2: false, oak2Present: false, refusesSdkManager: true },
      {},
      "",
      "SDK manager is incomplete",
      "getSdk",
    ],
    [{ hasOak2: false, ...OLD_MOD }, {}, "", "SDK Mod Needs Attention", "installMod"],
    [{ hasOak2: false }, {}, "", "SDK manager is too old", "getSdk"],
    [{ hasOak2: false }, {}, "1.0.0", "Everything is up to date"],
    [{ sdkTarget: { ok: false, message: "" } }, {}, "", "Borderlands 4 not found", "browse"],
    // Steam leaves our files where a game was that it has moved.
    [{ sdkTarget: { ok: true, runningMismatch: true } }, {}, "", "Another game is running", "detect"],
    [{ loadedSdk: { status: "wrong_installation" } }, {}, "", "The game has loaded another SDK", "browse"],
    [OLD_MOD, { integration: { status: "pending" } }, "", "The game's files wait for an update"],
    [COPIES, {}, "", "SHiFT Integration Needs Attention"],
    [{ shiftIntegration: { status: "unverified" } }, {}, "", "SHiFT Integration Needs Attention"],
    [{}, { integration: { status: "attention" } }, "", "Game Integration Needs Attention"],
    [{}, { integration: { status: "current" } }, "", "Everything is up to date"],
    [{}, { dashboard: { ok: false, status: "unknown-pak" } }, "", "SHiFT Integration Needs Attention"],
    [{ sdkTarget: { ok: false, message: "", candidates: ["a", "b"] } }, {}, "", "Which game do you play?"],
  ];
  for (const [report, state, runningMod, title, step] of cases) {
    const found = overall({ report: reportOf(report), state: stateOf(state), isChecked: true, runningMod });
    assert.deepEqual([found.title, found.step], [title, step]);
  }
  const unchecked = (state: object) =>
    overall({ report: reportOf({}), state: stateOf(state), isChecked: false, runningMod: "" }).title;
  assert.equal(unchecked({}), "Checking for updates…");
  assert.equal(unchecked({ status: "error", message: "The check failed." }), "The check failed.");
  assert.equal(unchecked({ status: "none" }), "Everything is up to date");
});

test("the notice at the start names both versions, and offers only what can be done", () => {
  const notice = (report: object, state: object) => updateNoticeInfo(reportOf(report), stateOf(state));
  const available = notice({}, { status: "available", updateInfo: { version: "1.1.0" } });
  assert.match(available?.message ?? "", /1\.0\.0 → 1\.1\.0/);
  assert.equal(available?.showDownload, true);
  assert.equal(notice(NEWER, {})?.showDownload, undefined);
  assert.match(notice({}, { status: "progress", progress: { percent: 42.25 } })?.message ?? "", / 42\.3%$/);
  const rebuilt = { updateAvailable: true, packageUpdateAvailable: true, packageBuildChanged: true };
  assert.match(notice(rebuilt, {})?.message ?? "", /newer rebuild of Brassfern 1\.0\.0/);
  assert.equal(notice(OLD_MOD, {})?.kind, "sdk");
  assert.match(notice(COPIES, {})?.message ?? "", /: copy \(1\)\.pak\. Review these files/);
  const damaged = { ...OLD_MOD, shiftIntegration: { status: "unverified", message: "Repair it." } };
  assert.match(notice(damaged, {})?.message ?? "", /^Repair it\. Open Updates/);
  assert.equal(notice({}, {}), undefined);
});
