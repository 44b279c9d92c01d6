import { sdkProject } from "../../../../publisher.json";
import { runHostRequest, wireHostRequests } from "../../../page/actions/host_requests.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { onRunningMod, runningMod } from "../../../page/game/running_mod.ts";
import { openLink } from "../../../page/header/links.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { drawComponents } from "./components.ts";
import { appFacts, drawFacts, gameFacts } from "./facts.ts";
import { drawGameChoice, wireGameFolder } from "./game_folder.ts";
import { labelOf, overall, type Step } from "./overall.ts";
import { requests } from "./requests.ts";
import { onVersionsChanged, versionState } from "./versions.ts";
import { onPage } from "./ways_on.ts";

const els = elementGroup({
  updatesState: "section",
  updatesTitle: "h2",
  updatesText: "p",
  updatesNextBtn: "button",
  updatesProgress: "progress",
  updatesCheckedAt: "p",
  desktopAppFacts: "ul",
  gameSdkFacts: "ul",
  updateDownloadBtn: "button",
  updateInstallBtn: "button",
  manualZipBtn: "button",
});

const ARCHIVES: readonly [ending: string, label: string][] = [
  [".tar.gz", "Download Portable TAR.GZ"],
  [".zip", "Download Portable ZIP"],
  ["", "Download Portable Archive"],
];

function archiveLabel(address: string): string {
  const path = address.replace(/[?#].*/s, "").toLowerCase();
  return ARCHIVES.find(([ending]) => path.endsWith(ending))?.[1] ?? "";
}

let next: Step | undefined;

function draw(): void {
  const { versionInfo, latestUpdateState, updatesCheckedAt, manualZipDownloadUrl } = versionState;
  const { kind, title, text, step } = overall({
    report: versionInfo,
    state: latestUpdateState,
    isChecked: updatesCheckedAt !== null,
    runningMod: runningMod(),
  });
  els.updatesState.classList.toggle("good", kind === "good");
  els.updatesState.classList.toggle("todo", kind === "todo");
  setLine(els.updatesTitle, title);
  setLine(els.updatesText, text);
  next = step;
  els.updatesNextBtn.hidden = !step;
  els.updatesNextBtn.dataset.step = step ?? "";
  if (step) setLine(els.updatesNextBtn, labelOf(step));
  els.updatesProgress.hidden = latestUpdateState?.status !== "progress";
  els.updatesProgress.value = latestUpdateState?.progress?.percent ?? 0;

  const time = updatesCheckedAt?.toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
  setLine(els.updatesCheckedAt, time ? `Checked at ${time}` : "");
  setLine(els.manualZipBtn, archiveLabel(manualZipDownloadUrl));
  const isDownloaded = latestUpdateState?.status === "downloaded";
  // The facts above it come with the report, and move it.
  els.updateDownloadBtn.disabled = !versionInfo || latestUpdateState?.status !== "available";
  // One stands in the place of the other.
  els.updateDownloadBtn.hidden = isDownloaded;
  els.updateInstallBtn.hidden = !isDownloaded;
  if (!versionInfo || !latestUpdateState) return;
  drawFacts(els.desktopAppFacts, appFacts(versionInfo, latestUpdateState));
  drawFacts(els.gameSdkFacts, gameFacts(versionInfo));
  const { integration = null, dashboard: pak = versionInfo.desktopPriority.pak } = latestUpdateState;
  const desktopPriority = { ...versionInfo.desktopPriority, pak };
  drawComponents({ ...versionInfo, linuxGameUpdate: integration, desktopPriority });
  drawGameChoice(versionInfo);
}

export const updates = {
  name: "updates",
  wire() {
    wireHostRequests(Object.values(requests));
    wireGameFolder();
    onClick("#updatesNextBtn", (button) => next && runHostRequest(button, requests[next]));
    onClick("#updateBtn", onPage("check"));
    onClick("#oak2RepoLink", () => openLink(sdkProject));
    onVersionsChanged(draw);
    onRunningMod(draw);
    draw();
  },
} satisfies PageFeature;
