/** What a notice leads to. The page says how it goes, so the player is taken there first. */

import { runHostRequest } from "../../../page/actions/host_requests.ts";
import { openPanel } from "../../../page/reveal.ts";
import { requests } from "./requests.ts";
import type { UpdateNotice } from "./update_notice.ts";

const openUpdates = () => openPanel("updates-main");

export const onPage = (name: keyof typeof requests) => (): Promise<void> | undefined => {
  openUpdates();
  const control = document.querySelector(requests[name].button);
  return control ? runHostRequest(control, requests[name]) : undefined;
};

export const UPDATES_TAB = { id: "UpdatesTab", text: "Open Updates Tab", press: openUpdates };

export function waysOn({ kind, showInstall, showDownload, showInstaller }: UpdateNotice) {
  const ways = [];
  if (showInstall) ways.push({ id: "Install", text: "Restart and Install", press: onPage("install") });
  if (showDownload) {
    ways.push({ id: "Download", text: "Download Desktop App Update", press: onPage("download") });
  } else if (showInstaller) {
    ways.push({ id: "Installer", text: "Open Installer Download", press: onPage("openInstaller") });
  }
  if (kind === "sdk")
    ways.push({ id: "Mend", text: "Install / Update SDK Mod", press: onPage("installMod") });
  return [...ways, UPDATES_TAB];
}
