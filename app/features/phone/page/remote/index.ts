/** The panel that lets a phone in from anywhere, and throws it out again. */

import { askPlayer } from "../../../../page/actions/dialogs.ts";
import { whileDisabled } from "../../../../page/controls/buttons.ts";
import { onClick, once } from "../../../../page/controls/clicks.ts";
import { type Kind, setLine } from "../../../../page/controls/lines.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { newestAnswers } from "../../../../page/newest_answer.ts";
import type { PageFeature } from "../../../../page/page_feature.ts";
import { onTabShown, tabState } from "../../../../page/tabs.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type { RemoteAfkInfo } from "../../shared/remote_afk.ts";
import { forgetAnswer } from "../pairing/index.ts";

const TAB = "mobile-gateway";

/** The link comes and goes by itself, and the tray's menu can end it as well. */
const LOOK_MS = 5000;
const CONNECTING_MS = 1000;

const els = elementGroup({
  remoteAfkStatus: "p",
  remoteAfkPicture: "img",
  remoteAfkScan: "div",
  remoteAfkQr: "img",
  remoteAfkClosed: "div",
  remoteAfkEnable: "button",
  remoteAfkOpen: "div",
  remoteAfkDisable: "button",
  remoteAfkAnswer: "p",
});

/** Only the newest look counts, and none from before a click. */
const looks = newestAnswers();

function statusOf({ enabled, connected, lastError }: RemoteAfkInfo): [text: string, kind: Kind] {
  if (connected) return ["Remote AFK connected. Scan the private QR with your phone.", "ok"];
  if (lastError) return [lastError, "warning"];
  return enabled
    ? ["Connecting to remote service; retries are automatic…", ""]
    : ["Remote access is off.", ""];
}

let nextLook: ReturnType<typeof setTimeout> | undefined;

function show(info: RemoteAfkInfo, picture: string): void {
  const { enabled, connected, isLeftBehind = false } = info;
  const { remoteAfkQr: image } = els;
  setLine(els.remoteAfkStatus, ...statusOf(info));
  // The code of a pairing that no longer holds must not stay.
  if (!picture) image.removeAttribute("src");
  else if (image.src !== picture) image.src = picture;
  els.remoteAfkPicture.hidden = enabled;
  els.remoteAfkScan.hidden = !enabled;
  els.remoteAfkClosed.hidden = enabled;
  els.remoteAfkOpen.hidden = !enabled && !isLeftBehind;
  clearTimeout(nextLook);
  if (enabled && !connected) nextLook = setTimeout(look, CONNECTING_MS);
}

async function ask() {
  const info = await zorv.remoteAfkInfo();
  return { info, picture: info.enabled ? await zorv.remoteAfkQr() : "" };
}

async function draw(): Promise<void> {
  // It may have been switched off between the two questions: the next look finds it so.
  const found = await looks.wait(ask()).catch(() => undefined);
  if (found) show(found.info, found.picture);
}

const isBusy = () => els.remoteAfkEnable.disabled;

function look(): void {
  if (tabState.activeTab === TAB && !document.hidden && !isBusy()) void draw();
}

async function change(run: () => Promise<Partial<RemoteAfkInfo>>, done: string): Promise<void> {
  const { remoteAfkEnable, remoteAfkDisable, remoteAfkAnswer } = els;
  await whileDisabled([remoteAfkEnable, remoteAfkDisable], async () => {
    looks.drop();
    // Where the service does not answer, it takes some seconds.
    setLine(remoteAfkAnswer, "One moment…");
    try {
      const { lastError } = await run();
      setLine(remoteAfkAnswer, lastError || done, lastError ? "warning" : "ok");
    } catch (error) {
      setLine(remoteAfkAnswer, messageOf(error), "bad");
    }
    await draw();
  });
}

const wantsPhoneOut = () =>
  askPlayer({
    title: "Throw your phone out?",
    text: "Away from home, it is out at once, and the old QR is worthless. To let it in again, enable remote AFK and scan the new one. At home, the pairing code still lets it in.",
    confirm: "Disable & revoke pairing",
  });

async function disable(): Promise<void> {
  const { hasPhone } = await zorv.remoteAfkInfo();
  if (hasPhone && !(await wantsPhoneOut())) return;
  await change(
    () => zorv.remoteAfkStop().finally(forgetAnswer),
    "The private QR is worthless now. At home, the pairing code still lets phones in.",
  );
}

export const remoteAfk: PageFeature = {
  name: "remote access",
  wire() {
    onClick("#remoteAfkEnable", () => change(zorv.remoteAfkStart, ""));
    onClick("#remoteAfkDisable", once(disable));
    onTabShown(look);
    look();
    setInterval(look, LOOK_MS);
  },
};
