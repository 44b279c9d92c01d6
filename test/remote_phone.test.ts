import assert from "node:assert/strict";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, test } from "node:test";
import type { Dialog, Page } from "puppeteer-core";
import { listLanAddresses } from "../app/features/phone/host/gateway/lan_addresses.ts";
import type { PhoneDesktopReply } from "../app/features/phone/shared/desktop_api.ts";
import type { MobileGatewayInfo } from "../app/features/phone/shared/mobile_gateway.ts";
import type { BridgeStatus } from "../app/shared/bridge.ts";
import { startPracticeGame } from "../practice/game.ts";
import { networkPhone } from "../practice/services/network_phone.ts";
import { startRelay } from "../practice/services/relay.ts";
import { type RemotePhone, remotePhone } from "../practice/services/remote_phone.ts";
import { createScriptedPhone } from "../practice/services/scripted_phone.ts";
import { launch, newHome, startApplication } from "./application.ts";
import { cancels } from "./cancelled_question.ts";
import { noDesktop, startDesktop } from "./linux_desktop.ts";
import { answered, openPage, pastWelcome, says } from "./page_steps.ts";
import { killAtOnce, processesOf } from "./processes.ts";
import { scanQr } from "./scan_qr.ts";
import { until } from "./until.ts";

const ITEM = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";

const relay = await startRelay();
after(relay.stop);

/** What the phone's camera finds on the page. */
async function scan(page: Page, picture: string) {
  await page.waitForSelector(`${picture}[src]`, { visible: true });
  return JSON.parse(scanQr(await page.$eval(picture, (image) => (image as HTMLImageElement).src)));
}

/** As a player does who has the phone in his other hand. */
async function pair(page: Page) {
  await pastWelcome(page);
  await openPage(page, "Mobile Pairing");
  await page.click("#remoteAfkEnable");
  await says(page, "#remoteAfkStatus", "Remote AFK connected");
  return remotePhone(await scan(page, "#remoteAfkQr"));
}

/** What its tools have chosen holds for the phone's own pages as well. */
const nameBob = {
  method: "POST",
  path: "/action",
  payload: { action: "set_target_player", payload: { target_player: "1|Bob" } },
};

const toolsOf = (phone: RemotePhone) =>
  createScriptedPhone(async (request) => (await phone.ask("/desktop", request)) as PhoneDesktopReply);

/** A player's computer, with a desktop around the application, and a relay that it can reach. */
async function newComputer() {
  const desktop = await startDesktop();
  const user = await newHome();
  const env = {
    ...user.env,
    ...desktop.env,
    ZORV_RELAY_URL: relay.address,
    ZORV_KEYRING_FILE: join(user.folder, "keyring.json"),
  };
  const home = { ...user, env };
  return {
    home,
    panel: await desktop.startPanel(),
    browsers: () => processesOf(home, "--remote-debugging-pipe"),
  };
}

const getsIn = (phone: RemotePhone) =>
  until("the phone gets in", () =>
    phone.ask("/status").then(
      () => true,
      () => false,
    ),
  );
const isOut = (phone: RemotePhone) =>
  until("the phone is out", () =>
    phone.ask("/status").then(
      () => false,
      (error) => /401/.test(error),
    ),
  );

const inBackground = { args: ["--remote-afk-background"] };

test("a phone away from home gives an item and sees it arrive, and a crashed window is no reason to lose it", {
  skip: noDesktop,
}, async () => {
  const { home, panel, browsers } = await newComputer();
  const game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", "Bob"] });
  after(game.stop);
  const { page, errors, host } = await startApplication(home);
  const phone = await pair(page);
  await page.click("#mobileGatewayNewCodeBtn");
  await answered(page, "The private QR still lets one in");
  await toolsOf(phone).call("bridgeRequest", nameBob);
  await phone.ask("/action", { action: "give_serial_selected", payload: { serial_text: ITEM } });
  await until("Bob has the item", async () => {
    const { serial_delivery } = (await phone.ask("/status")).data as Partial<BridgeStatus>;
    return serial_delivery?.complete && serial_delivery.players?.[0]?.name === "Bob";
  });
  await cancels(page, "#remoteAfkDisable", "Away from home, it is out at once");
  assert.equal((await toolsOf(phone).call<{ ok: boolean }>("loadSerialBookmarks")).ok, true);

  const quit = "Quit (remote unavailable until next launch)";
  assert.deepEqual(await panel.menuItems(), ["Open Brassfern", "Disable remote access", quit]);
  await until("the computer stays awake", () => panel.reasonsNotToSleep.length);
  assert.deepEqual(panel.reasonsNotToSleep, ["Brassfern — Remote AFK"]);
  // In another language the icon says the same, and is there as before.
  for (const [language, label] of Object.entries({ de: "Brassfern öffnen", en: "Open Brassfern" })) {
    await page.select("[data-language-selector]", language);
    await until(`it says ${label}`, async () => (await panel.menuItems()).includes(label));
  }
  // As with changes that are not saved: the window asks, and the user stays.
  await page.evaluate(() => window.addEventListener("beforeunload", (event) => event.preventDefault()));
  let question: Dialog | undefined;
  page.once("dialog", (dialog) => {
    question = dialog;
  });
  await panel.choose(quit);
  await (await until("the window asks", () => question)).dismiss();
  assert.equal((await phone.ask("/status")).ok, true);
  killAtOnce(await browsers());
  await until("the host has seen the browser go", () => errors().includes("The browser ended"));
  assert.equal((await phone.ask("/status")).ok, true);
  await panel.choose("Open Brassfern");
  await until("the window is back", async () => (await browsers()).length);
  await panel.choose(quit);
  await until("the application has ended", () => host.exitCode !== null);
  assert.equal(host.exitCode, 0);
  await panel.iconGoes();
});

test("whoever revokes remote access throws out the phone away from home alone, which never learns how to get in there", {
  skip: noDesktop || (!listLanAddresses().length && "this computer is in no network"),
}, async () => {
  const { home } = await newComputer();
  await mkdir(home.profile);
  // Cut off by a crash: the phones that were paired with it have to scan again.
  await writeFile(join(home.profile, "mobile_gateway_pairing.json"), '{"pairingCode": "12');
  const { page, close } = await startApplication(home);
  const away = await pair(page);
  await says(page, "#mobileGatewayCodeNotice:not([hidden])", "The saved pairing code was damaged");
  const atHome = networkPhone(await scan(page, "#mobileGatewayQr"));
  const { enabled, pairingCode } = await toolsOf(away).call<MobileGatewayInfo>("mobileGatewayGetInfo");
  assert.deepEqual([enabled, pairingCode], [true, ""]);

  await page.click("#remoteAfkDisable");
  await page.click("#confirmDialog .primary");
  await answered(page, "At home, the pairing code still lets phones in");
  await isOut(away);
  assert.equal((await atHome.reach("/mobile/info")).status, 200);
  await close();
});

test("started at sign-in, the application is there for the phone alone, until somebody wants a window", {
  skip: noDesktop,
}, async () => {
  const { home, panel, browsers } = await newComputer();
  const needless = await startApplication(home, ...inBackground.args);
  const phone = await pair(needless.page);
  await needless.close();

  const hidden = launch(home, inBackground);
  await getsIn(phone);
  assert.deepEqual(await browsers(), []);
  await panel.choose("Disable remote access");
  await hidden.said("Page ready");
  await isOut(phone);
  hidden.child.kill("SIGTERM");
  await hidden.ended;

  const again = await startApplication(home);
  const next = await pair(again.page);
  await again.close();
  const unseen = launch(home, inBackground);
  await getsIn(next);
  // No answer can reach it any more.
  void toolsOf(next)
    .call("remoteAfkStop")
    .catch(() => {});
  assert.equal((await unseen.ended).code, 0, "nobody could see that it still runs");
  await isOut(next);
});
