/** What a notice leads to. The page says how it goes, so the player is taken there first. */

import { runHostRequest } from "../../../page/actions/host_requests.ts";
import { openPanel, reveal } from "../../../page/reveal.ts";
import { requests } from "./requests.ts";
import type { UpdateNotice } from "./update_notice.ts";

const openUpdates = () => openPanel("updates-main");

export const onPage =
  (name: keyof typeof requests, control = () => controlOf(name)) =>
  (): Promise<void> => {
    openUpdates();
    return runHostRequest(control, requests[name]);
  };

/** Its own button may be folded away with the details, and the answer with it, while the page offers it as the next step. */
function controlOf(name: keyof typeof requests): Element {
  const { button } = requests[name];
  const control = document.querySelector<HTMLElement>(`#updatesNextBtn[data-step="${name}"], ${button}`);
  if (!control) throw new Error(`The page has no ${button}`);
  if (!control.checkVisibility()) reveal(control);
  return control;
}

export const UPDATES_TAB = { id: "UpdatesTab", text: "Open Updates Tab", press: openUpdates };

export function waysOn({ showInstall, showDownload, showInstaller }: UpdateNotice) {
  const ways = [];
  if (showInstall) ways.push({ id: "Install", text: "Restart and Install", press: onPage("install") });
  if (showDownload) {
    ways.push({ id: "Download", text: "Download Desktop App Update", press: onPage("download") });
  }
  if (showInstaller) {
    ways.push({ id: "Installer", text: "Open Installer Download", press: onPage("openInstaller") });
  }
  return [...ways, UPDATES_TAB];
}
