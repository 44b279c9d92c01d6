/** Looks at the start whether there is something to do, and says so once the player has a moment. */

import { html, render } from "lit-html";
import { attempt } from "../../../page/attempt.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeState } from "../../../page/game/bridge_state.ts";
import { onRunningMod, runningMod } from "../../../page/game/running_mod.ts";
import { closeNotice, showNotice } from "../../../page/notices/notice_dialog.ts";
import { offerNotice } from "../../../page/notices/notices.ts";
import type { UpdateState } from "../shared/update_state.ts";
import { rememberFolder, restoreRememberedUserPaths } from "./game_folder.ts";
import { showWholeAnswer } from "./requests.ts";
import { FAILED_INSTALL, isOlderMod, olderModText, RESTART_NOTE, updateNoticeInfo } from "./update_notice.ts";
import {
  checkUpdates,
  isGameReady,
  onVersionsChanged,
  refreshVersionInfo,
  sdkModsPath,
  takeUpdateState,
  type UpdateReport,
  versionState,
} from "./versions.ts";
import { onPage, UPDATES_TAB, waysOn } from "./ways_on.ts";

/** What the player has read of an update that failed. */
let toldFailure = "";

async function showUpdateNotice(): Promise<unknown> {
  const { versionInfo, latestUpdateState } = versionState;
  const notice = versionInfo && latestUpdateState && updateNoticeInfo(versionInfo, latestUpdateState);
  if (!notice) return false;
  const { hasOak2, oak2Present } = versionInfo;
  // Without the SDK manager no mod is of use: what is said of that one mends both. Another version is told of only while
  // the game is closed.
  const mendsBoth = !oak2Present || (!hasOak2 && !bridgeState.bridgeOnline);
  if (notice.kind === "sdk" && mendsBoth) return false;
  const failedInstall = notice.showDownload && latestUpdateState.failedInstall;
  if (failedInstall) toldFailure = failedInstall;
  return showNotice({
    name: "startupUpdate",
    title: notice.title,
    texts: [
      ...(failedInstall ? [`${FAILED_INSTALL} ${failedInstall}`] : []),
      notice.message.replace(` ${RESTART_NOTE}`, ""),
      "If the SDK mod updates, close and restart Borderlands 4 before testing live actions.",
    ],
    actions: waysOn(notice),
  });
}

function lookAtRunningGame(): void {
  if (bridgeState.bridgeOnline) closeNotice(SDK_NOTICE);
  lookAtRunningMod();
}

/** An update gives up a while after an impatient player has started this version again: the start knew nothing of it. */
function tellLateFailure(): void {
  let known = versionState.latestUpdateState?.failedInstall;
  zorv.onUpdateState(({ failedInstall }) => {
    if (failedInstall === known) return;
    known = failedInstall;
    offerNotice({
      kind: "failedUpdate",
      show: () => failedInstall !== toldFailure && showUpdateNotice(),
    });
  });
}

/** Where the mod itself needs an update, that is told already. */
const needsRestart = (report: UpdateReport): boolean =>
  report.installedSdkmod.status === "current" && isOlderMod(report, runningMod());

/** Before the player sends what such a game can't take. */
function lookAtRunningMod(): void {
  const { versionInfo } = versionState;
  if (!versionInfo || !needsRestart(versionInfo)) return;
  offerNotice({ kind: "mod", show: () => showOldModNotice(versionInfo) });
}

async function showOldModNotice(report: UpdateReport): Promise<unknown> {
  if (!needsRestart(report)) return false;
  return showNotice({
    name: "oldMod",
    title: "The game's mod is older than this app",
    texts: [olderModText(report, runningMod()), "Close Borderlands 4 and start it again."],
    actions: [UPDATES_TAB],
  });
}

const SDK_NOTICE = "startupOak2";

async function showSdkNotice(): Promise<unknown> {
  const { versionInfo } = versionState;
  // A game that answers has all that it needs, wherever it lies.
  if (!versionInfo || versionInfo.hasOak2 || bridgeState.bridgeOnline) return false;
  const { oak2, sdkTarget } = versionInfo;
  const install = { id: "Install", text: "Install SDK Manager", press: onPage("installManager") };
  return showNotice({
    name: SDK_NOTICE,
    title: "oak2-mod-manager v0.3 not found",
    texts: [
      oak2?.message ||
        sdkTarget.message ||
        "oak2-mod-manager v0.3 was not detected. Install it from here or the Updates tab — the rest of the app still works offline.",
      "Without it, Brassfern can't reach your game.",
      "Close Borderlands 4 before installing. Writing under Program Files may prompt for admin approval. oak2 is LGPL-3.0 from bl-sdk.",
    ],
    // Where no game was found, or several, the player has to choose one first.
    actions: sdkTarget.ok ? [install, UPDATES_TAB] : [UPDATES_TAB, install],
  });
}

/** Nobody is to start a game that would stay unconnected. */
function tellWhatGameLacks(): void {
  const { sdkTarget, hasOak2 } = versionState.versionInfo ?? {};
  document.body.classList.toggle("game-lacks-mod", sdkTarget?.ok === true && !isGameReady());
  if (hasOak2) closeNotice(SDK_NOTICE);
}

function hearUpdateState(state: UpdateState): void {
  const before = versionState.latestUpdateState?.integration?.status;
  takeUpdateState(state);
  // The host may have replaced the files in the game's folder.
  if (state.integration?.status !== before) {
    void attempt("version info load failed", refreshVersionInfo, console.warn);
  }
}

/** Virus scanners take mods away at any time, often when the game loads them: then it stays unconnected. */
function lookAgain(): void {
  if (bridgeState.bridgeOnline) return;
  void attempt("version info load failed", refreshVersionInfo, console.warn);
}

export async function checkAtStart(): Promise<void> {
  onVersionsChanged(drawBanner);
  onVersionsChanged(tellWhatGameLacks);
  // At once: what the page offers first may be a newer version of the application.
  const there = () => document.querySelector("#tab-updates .lacks-mod > button") as Element;
  onClick(".lacks-mod > button", onPage("installMod", there));
  zorv.onUpdateState(hearUpdateState);
  await attempt("remembered paths restore failed", restoreRememberedUserPaths, console.warn);
  await attempt("update check failed", async () => showWholeAnswer(await checkUpdates()), console.warn);
  const { ok, path } = versionState.versionInfo?.sdkTarget ?? {};
  // Unless the player has written another one meanwhile.
  if (ok && path === sdkModsPath.value.trim()) rememberFolder(path);
  offerNotice({ kind: "update", show: showUpdateNotice });
  tellLateFailure();
  offerNotice({ kind: "sdk", show: showSdkNotice });
  onRunningMod(lookAtRunningGame);
  lookAtRunningMod();
  // The player comes back from the game, or from wherever he has looked for the reason.
  window.addEventListener("focus", lookAgain);
}

const { boostUpdateNotice } = elementGroup({ boostUpdateNotice: "section?" });

/** For whoever has put the notice off: what there is to do stands above the boosts of the classic layout. */
function drawBanner(): void {
  const { versionInfo, latestUpdateState } = versionState;
  const notice = versionInfo && latestUpdateState && updateNoticeInfo(versionInfo, latestUpdateState);
  if (!boostUpdateNotice) return;
  boostUpdateNotice.hidden = !notice;
  if (!notice) return;
  boostUpdateNotice.dataset.kind = notice.kind;
  render(
    html`
      <h2 id="boostUpdateTitle">${notice.title}</h2>
      <p id="boostUpdateMessage">${notice.message}</p>
      <div class="row">
        ${waysOn(notice).map(({ id, text, press }) => html`<button id="boostUpdate${id}Btn" @click=${press}>${text}</button>`)}
      </div>`,
    boostUpdateNotice,
  );
}
