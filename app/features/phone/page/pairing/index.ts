/** The panel with which a phone in the same network is paired. */

import { appendActivity } from "../../../../page/activity/activity_log.ts";
import { whileDisabled } from "../../../../page/controls/buttons.ts";
import { onClick, once } from "../../../../page/controls/clicks.ts";
import { copyAndTell, type Kind, setLine } from "../../../../page/controls/lines.ts";
import { setRows } from "../../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { newestAnswers } from "../../../../page/newest_answer.ts";
import type { PageFeature } from "../../../../page/page_feature.ts";
import { onTabShown, tabState } from "../../../../page/tabs.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { sharedRun } from "../../../../shared/shared_run.ts";
import type { MobileGatewayInfo } from "../../shared/mobile_gateway.ts";
import { buildMobilePairingPayload, formatMobileGatewayDetails, onlineLine } from "./pairing_details.ts";

const TAB = "mobile-gateway";

/** The network may change, and a phone may ask for a new code. */
const LOOK_MS = 5000;

const els = elementGroup({
  mobileGatewayStatus: "p",
  mobileGatewayQr: "img",
  mobileGatewayNoQr: "p",
  mobileGatewayCode: "output",
  mobileGatewayCodeNotice: "p",
  mobileGatewayNewCodeBtn: "button",
  mobileGatewayHost: "select",
  mobileGatewayPort: "input",
  mobileGatewayAnswer: "p",
  mobileGatewayByHand: "details",
  mobileGatewayDetails: "textarea",
});

const infos = newestAnswers();
const pictures = newestAnswers();

/** What the QR code on the page says; a code that no longer holds is gone before the new one is drawn. */
let drawn = "";

/** Without a picture, the text says why there is none. */
function showQr(text: string, picture = ""): void {
  const { mobileGatewayQr: image, mobileGatewayNoQr: problem } = els;
  if (picture) image.src = picture;
  else image.removeAttribute("src");
  image.alt = text;
  image.hidden = !picture;
  problem.hidden = picture !== "";
  setLine(problem, text);
}

async function drawQr(payload: ReturnType<typeof buildMobilePairingPayload>): Promise<void> {
  const text = JSON.stringify(payload);
  if (text === drawn) return;
  drawn = text;
  if (!payload.code || !payload.hosts.length) {
    pictures.drop();
    showQr("Pairing QR unavailable until a LAN address and code are ready");
    return;
  }
  showQr("Loading mobile gateway…");
  const reply = await pictures.wait(
    zorv.mobileGatewayMakeQr(text).catch((error) => ({ ok: false as const, message: messageOf(error) })),
  );
  if (reply?.ok) showQr("Scan with Brassfern Mobile to pair", reply.dataUrl);
  else if (reply) {
    drawn = "";
    showQr(reply.message || "Could not render pairing QR");
  }
}

/** The address that the user has chosen: it may be away for a moment, as the network is. */
let chosen = "";

function drawHosts(addresses: readonly string[]): void {
  const { mobileGatewayHost: list } = els;
  const rows = addresses.map((address, at) =>
    at ? { value: address, text: address } : { value: address, text: `${address} (preferred)`, isOurs: true },
  );
  setRows(list, rows.length ? rows : [{ value: "", text: "No LAN IPv4 detected", isOurs: true }]);
  list.value = addresses.includes(chosen) ? chosen : (addresses[0] ?? "");
  list.disabled = addresses.length < 2;
}

const TAKEN =
  "Gateway offline: other programs use its ports. Close a second Brassfern if there is one, or start the PC anew. Then press Refresh Gateway Info.";

const CLOSED = "Gateway offline: a phone has closed it. Refresh Gateway Info opens it again.";

function tellOffline(problem: string): void {
  const isTaken = /EADDRINUSE|EACCES/.test(problem);
  const text = problem ? `Gateway offline: ${problem}.` : CLOSED;
  setLine(els.mobileGatewayStatus, isTaken ? TAKEN : text, "bad");
}

function show(info: MobileGatewayInfo): void {
  const { enabled, pairingCode, codeNotice, lanAddresses, lastError } = info;
  drawHosts(lanAddresses);
  const payload = buildMobilePairingPayload(info, els.mobileGatewayHost.value);
  els.mobileGatewayCode.value = pairingCode || "------";
  setLine(els.mobileGatewayCodeNotice, codeNotice, "warning");
  els.mobileGatewayCodeNotice.hidden = !codeNotice;
  els.mobileGatewayPort.value = String(payload.port);
  els.mobileGatewayDetails.value = formatMobileGatewayDetails(payload);
  void drawQr(payload);
  if (enabled) setLine(els.mobileGatewayStatus, ...onlineLine(info));
  else tellOffline(lastError);
}

/** Gives whether the page shows how things stand now. */
async function take(request: Promise<MobileGatewayInfo>): Promise<boolean> {
  try {
    const info = await infos.wait(request);
    if (info) show(info);
    return true;
  } catch (error) {
    tellOffline(messageOf(error));
    return false;
  }
}

const look = () => take(zorv.mobileGatewayGetInfo());

/** It may speak of the private QR, which no longer holds. */
export const forgetAnswer = (): void => setLine(els.mobileGatewayAnswer, "");

const open = sharedRun(() =>
  take(zorv.mobileGatewayGetInfo().then((info) => (info.enabled ? info : zorv.mobileGatewayStart()))),
);

type Answer = [text: string, kind: Kind];

const OUT: Answer = ["Phones with the old code are out. Scan the new QR with yours.", "ok"];
/** A phone that was paired here may have asked for the other way in as well. */
const OUT_HERE: Answer = [
  "Phones with the old code are out. The private QR still lets one in: revoke it too.",
  "warning",
];

async function replaceCode(): Promise<void> {
  const isDone = await whileDisabled([els.mobileGatewayNewCodeBtn], () =>
    take(zorv.mobileGatewayRotateCode()),
  );
  if (!isDone) return;
  const { enabled } = await zorv.remoteAfkInfo();
  setLine(els.mobileGatewayAnswer, ...(enabled ? OUT_HERE : OUT));
  appendActivity("Mobile gateway pairing code rotated to new code.");
}

async function copyDetails(): Promise<void> {
  await look();
  const { mobileGatewayDetails: details, mobileGatewayAnswer: answer, mobileGatewayByHand: fold } = els;
  const refused = "The clipboard can't be used now. The details are marked below: press Ctrl+C.";
  await copyAndTell(details.value, answer, "Pairing details copied to clipboard.", refused);
  if (!answer.classList.contains("bad")) return;
  fold.open = true;
  details.focus();
  details.select();
}

async function refresh(): Promise<void> {
  if (await open()) setLine(els.mobileGatewayAnswer, "This is how it is now.");
}

export const mobilePairing: PageFeature = {
  name: "mobile pairing",
  wire() {
    onClick("#mobileGatewayRefreshBtn", refresh);
    onClick("#mobileGatewayNewCodeBtn", once(replaceCode));
    onClick("#mobileGatewayCopyBtn", copyDetails);
    els.mobileGatewayHost.addEventListener("change", () => {
      chosen = els.mobileGatewayHost.value;
      void look();
    });
    onTabShown((tab) => tab === TAB && open());
    if (tabState.activeTab === TAB) void open();
    setInterval(() => {
      // While it opens, the system may ask for a password: until then it only seems to be closed.
      if (tabState.activeTab === TAB && !document.hidden && !open.current()) void look();
    }, LOOK_MS);
  },
};
