import { html } from "lit-html";
import { phonePage } from "../../../../../publisher.json";
import { openDialog } from "../../../../page/actions/dialogs.ts";
import { openLink } from "../../../../page/header/links.ts";
import { switchTab } from "../../../../page/tabs.ts";
import { workspaceEnabled } from "../../../../page/workspace/workspace.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { isMobileAnnounceDismissed, setMobileAnnounceDismissed } from "./dismissed.ts";

const NAME = "mobileAnnounce";
const GATEWAY = "gateway";

async function drawInstallQr(image: HTMLImageElement | null): Promise<void> {
  if (!image) return;
  try {
    const reply = await zorv.mobileGatewayMakeQr(phonePage);
    if (reply.ok) image.src = reply.dataUrl;
    image.alt = reply.ok ? "Scan to open the Brassfern Mobile install page" : reply.message;
  } catch (error) {
    image.alt = messageOf(error) || "Could not render install QR";
  }
}

/** Settles once it is closed. */
export async function showMobileAnnounceModal(): Promise<void> {
  if (document.getElementById(`${NAME}Modal`)) return;
  const closed = openDialog(
    `${NAME}Modal`,
    NAME,
    html`
      <h2 id="${NAME}Title">Brassfern — Powered by Garv — Mobile Controller</h2>
      <p id="${NAME}Text">Control Boost, Codes, Quick Menu, and more from your phone on the same Wi‑Fi. This QR opens the install page (not pairing). After install, pair with a different QR under the Mobile Gateway tab.</p>
      <div class="phone-install">
        <img width="220" height="220" alt="QR code to open the mobile install page">
        <div class="stack">
          <p class="quiet">Android 9+ · install over a previous build to keep pairing data</p>
          <ol class="phone-steps">
            <li>Scan this QR → phone install page → Download APK</li>
            <li>Open the finished download and allow install if prompted</li>
            <li>${workspaceEnabled ? "In Brassfern open App & Tools → Mobile Pairing" : "In Brassfern open the Mobile Gateway tab"}</li>
            <li>On the phone: Scan QR to pair (pairing QR, not this one)</li>
          </ol>
        </div>
      </div>
      <label class="check">
        <input id="${NAME}DontShow" type="checkbox" .checked=${isMobileAnnounceDismissed()}>
        Don't show this announcement again
      </label>
      <div class="row end">
        <button id="${NAME}DismissBtn" autofocus>Not Now</button>
        <button id="${NAME}InstallBtn" type="button" @click=${() => openLink(phonePage)}>Open Install Page</button>
        <button id="${NAME}GatewayBtn" class="primary" value=${GATEWAY}>Open Mobile Gateway</button>
      </div>`,
  );
  void drawInstallQr(document.querySelector(`#${NAME}Modal img`));
  const dialog = await closed;
  setMobileAnnounceDismissed(dialog.querySelector<HTMLInputElement>("input")?.checked === true);
  if (dialog.returnValue === GATEWAY) switchTab("mobile-gateway");
}
