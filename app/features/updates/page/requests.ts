/** What the page's buttons have the host do. */

import { sdkGuide } from "../../../../publisher.json";
import type { HostRequest } from "../../../page/actions/host_requests.ts";
import { lostWith } from "../../../page/closing.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { HostResult } from "../../../shared/page_api.ts";
import type { SdkManagerReply, SdkModsReply } from "../../game_files/shared/index.ts";
import { withSentence } from "./checked.ts";
import { chooseFolder } from "./game_folder.ts";
import type { Step } from "./overall.ts";
import { checkUpdates, refreshVersionInfo, sdkModsPath, versionState } from "./versions.ts";

const { updateOutput } = elementGroup({ updateOutput: "pre" });

const folder = (): string => sdkModsPath.value.trim();

/** The whole answer is for whoever gives support. */
export const showWholeAnswer = (reply: unknown): void => setOutput(updateOutput, reply);

const ASKED_BY_WINDOWS =
  "\n\nIt comes back by itself. Windows may first ask for your permission; look for its question in the taskbar.";

async function takeAnswer(reply: SdkModsReply): Promise<void> {
  showWholeAnswer(reply);
  await refreshVersionInfo();
}

/** Brings the folder that the answer names, unless the player has chosen another one meanwhile. */
async function withFolder<Reply extends SdkModsReply>(
  ask: (folder: string) => Promise<Reply>,
  pathIn: (reply: Reply) => string | undefined = ({ path }) => path,
): Promise<Reply> {
  const asked = folder();
  const reply = await ask(asked);
  const path = pathIn(reply);
  if (path && folder() === asked) chooseFolder(path);
  return reply;
}

async function opened(address: string): Promise<HostResult> {
  return { ok: await zorv.openExternal(address) };
}

export const requests = {
  check: {
    button: "#checkUpdatesBtn",
    begins: "Checking for updates…",
    ask: async () => withSentence(await checkUpdates()),
    done: "Update check failed.",
    take: showWholeAnswer,
  },
  download: {
    button: "#updateDownloadBtn",
    begins: "Requesting the desktop update download...",
    ask: () => zorv.downloadUpdate(),
    done: "The download request has finished.",
    take: showWholeAnswer,
  },
  install: {
    button: "#updateInstallBtn",
    question() {
      const isWindows = versionState.versionInfo?.platform === "win32";
      const question = `Restart Brassfern now and install the downloaded update?${isWindows ? ASKED_BY_WINDOWS : ""}`;
      return {
        title: "Restart and Install",
        text: [question, ...lostWith("window")].join("\n\n"),
        confirm: "Restart and Install",
        isFinal: false,
      };
    },
    begins: "Starting the installer...",
    ask: () => zorv.installDownloadedUpdate(),
    done: "Install request finished.",
    take: showWholeAnswer,
  },
  openInstaller: {
    button: "#downloadBtn",
    begins: "Opening your browser...",
    ask: () => opened(versionState.latestDownloadUrl),
    done: "Your browser has the download.",
  },
  openArchive: {
    button: "#manualZipBtn",
    begins: "Opening your browser...",
    ask: () => opened(versionState.manualZipDownloadUrl),
    done: "Your browser has the download.",
  },
  detect: {
    button: "#detectSdkModsBtn",
    begins: "Detecting Borderlands 4 sdk_mods folder...",
    ask: () => withFolder(() => zorv.detectSdkMods()),
    done: "sdk_mods detection finished.",
    refusal: "warning",
    take: takeAnswer,
  },
  browse: {
    button: "#browseSdkModsBtn",
    begins: "Choose the Borderlands 4 sdk_mods folder...",
    ask: () => zorv.browseSdkMods(),
    done: "sdk_mods folder selection finished.",
    refusal: "warning",
    take(reply: SdkModsReply) {
      if (!reply.ok) return showWholeAnswer(reply);
      if (reply.path) chooseFolder(reply.path);
      return takeAnswer(reply);
    },
  },
  recheck: {
    button: "#recheckSdkStackBtn",
    begins: "Re-checking oak2 + ZORV SDK stack...",
    ask: () => withFolder((path) => zorv.recheckSdkStack(path)),
    done: "SDK stack re-check finished.",
    refusal: "warning",
    take: takeAnswer,
  },
  installManager: {
    button: "#installOak2Btn",
    question: () => ({
      title: "Install SDK Manager",
      text: "Download and install official oak2-mod-manager v0.3 into your Borderlands 4 folder, then install/enable ZORV + Quillarn?\n\nClose Borderlands 4 first. Program Files installs may prompt for admin. oak2 is LGPL-3.0 (bl-sdk/oak2-mod-manager).",
      confirm: "Install SDK Manager",
      isFinal: false,
    }),
    begins: "Downloading/installing oak2-mod-manager v0.3...",
    ask: () =>
      withFolder(
        (path) => zorv.installOak2(path, { installZorv: true }),
        ({ detection }: SdkManagerReply) => detection?.path,
      ),
    done: "oak2 install finished.",
    take: takeAnswer,
  },
  getSdk: {
    button: "#sdkRequiredLink",
    begins: "Opening your browser...",
    ask: () => opened(versionState.versionInfo?.sdkRequiredUrl || sdkGuide),
    done: "Your browser shows how.",
  },
  installMod: {
    button: "#installSdkModBtn",
    question: () => ({
      title: "Install / Update SDK Mod",
      text: "Install or replace Plovrin.sdkmod and Quillarn in the selected sdk_mods folder, and mark them enabled? Borderlands 4 must be closed.",
      confirm: "Install",
      isFinal: false,
    }),
    begins: "Installing bundled SDK mod files...",
    ask: () => zorv.installSdkMod(folder()),
    done: "SDK mod install/update finished.",
    take(reply: HostResult) {
      showWholeAnswer(reply);
      return refreshVersionInfo();
    },
  },
} satisfies Record<Step | string, HostRequest>;
