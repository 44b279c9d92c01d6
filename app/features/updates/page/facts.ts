/** The versions in a few words: what is well, what is to be done, and what is not known yet. */

import { html, render, svg } from "lit-html";
import { isNewerPublicVersion } from "../../../shared/public_versions.ts";
import type { RequiredMod } from "../../game_files/shared/index.ts";
import type { UpdateState } from "../shared/update_state.ts";
import { failureOf } from "./checked.ts";
import { percentOf, remoteAppVersion } from "./update_notice.ts";
import type { UpdateReport } from "./versions.ts";

type Mark = "ok" | "todo" | "quiet";

interface Fact {
  name: string;
  value: string;
  mark: Mark;
}

const UPDATER: Readonly<Record<Exclude<UpdateState["status"], "error">, string>> = {
  idle: "not checked yet",
  checking: "checking...",
  available: "ready to download",
  none: "nothing to install",
  progress: "downloading",
  downloaded: "ready to install",
  unavailable: "not in this build",
};

export function appFacts(report: UpdateReport, state: UpdateState): Fact[] {
  const latest = remoteAppVersion(report, state);
  const latestMark = isNewerPublicVersion(latest, report.appVersion) ? "todo" : "ok";
  const updater = state.status === "progress" ? percentOf(state) : "";
  return [
    { name: "Current", value: report.appVersion, mark: "ok" },
    { name: "Latest app", value: latest || "not checked yet", mark: latest ? latestMark : "quiet" },
    {
      name: "Installer updater",
      value: state.status === "error" ? failureOf(state) : updater || UPDATER[state.status],
      mark: "quiet",
    },
  ];
}

export const modValue = ({ installed, enabled }: RequiredMod): string =>
  `${installed ? "installed" : "missing"}/${enabled ? "enabled" : "disabled"}`;

export function gameFacts({
  oak2,
  hasOak2,
  oak2Present,
  requiredMods,
  installedSdkmod,
  loadedSdk,
}: UpdateReport): Fact[] {
  if (!requiredMods) return [{ name: "Borderlands 4", value: "not found", mark: "quiet" }];
  const isOutdated = installedSdkmod.status === "different";
  const lacking = oak2Present ? "needs an update" : "missing";
  const needsRestart = loadedSdk.status === "restart_required";
  return [
    {
      name: "SDK manager",
      value: hasOak2 ? oak2?.displayVersion || "installed" : lacking,
      mark: hasOak2 ? "ok" : "todo",
    },
    ...requiredMods.mods.map((mod): Fact => {
      const isOld = isOutdated && mod.moduleName === "Plovrin";
      const isWell = mod.installed && mod.enabled && !isOld;
      return {
        name: mod.moduleName,
        value: isOld ? "needs an update" : modValue(mod),
        mark: isWell ? "ok" : "todo",
      };
    }),
    ...(needsRestart ? [{ name: "Running game", value: "restart needed", mark: "todo" } as const] : []),
  ];
}

const MARKS = {
  ok: svg`<path d="M5 12.5l4.5 4.5L19 7.5"/>`,
  todo: svg`<path d="M12 4v11M7.5 11l4.5 4.5 4.5-4.5M5 20h14"/>`,
  quiet: svg`<circle cx="12" cy="12" r="8.5"/><path d="M12 7.5V12l3 2"/>`,
};

export const drawFacts = (list: HTMLElement, facts: readonly Fact[]): void =>
  void render(
    facts.map(
      ({ name, value, mark }) => html`<li class="updates-fact ${mark}">
        <svg class="icon" viewBox="0 0 24 24" aria-hidden="true">${MARKS[mark]}</svg>
        <span>${name}</span> <b>${value}</b>
      </li>`,
    ),
    list,
  );
