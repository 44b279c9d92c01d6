import assert from "node:assert/strict";
import { join } from "node:path";
import { after, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PhoneDesktopReply } from "../app/features/phone/shared/desktop_api.ts";
import type { BridgeStatus } from "../app/shared/bridge.ts";
import { startPracticeGame } from "../practice/game.ts";
import { startRelay } from "../practice/services/relay.ts";
import { remotePhone } from "../practice/services/remote_phone.ts";
import { createScriptedPhone } from "../practice/services/scripted_phone.ts";
import { launch, newHome, startApplication } from "./application.ts";
import { noDesktop, startDesktop } from "./linux_desktop.ts";
import { openPage, pastWelcome, says } from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { scanQr } from "./scan_qr.ts";
import { until } from "./until.ts";

const ITEM = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";

const relay = await startRelay();
after(relay.stop);

/** As a player does who has the phone in his other hand. */
async function pair(page: Page) {
  await pastWelcome(page);
  await openPage(page, "Mobile Pairing");
  await page.click("#remoteAfkEnable");
  await says(page, "#remoteAfkStatus", "Remote AFK connected");
  await page.waitForSelector("#remoteAfkQr[src]", { visible: true });
  const picture = await page.$eval("#remoteAfkQr", (image) => (image as HTMLImageElement).src);
  return remotePhone(JSON.parse(scanQr(picture)));
}

test("a phone away from home gets in, whatever becomes of the window, until it is thrown out", {
  skip: noDesktop,
}, async () => {
  const session = await startDesktop();
  const panel = await session.startPanel();
  const user = await newHome();
  const env = {
    ...{ ...user.env, ...session.env, ZORV_RELAY_URL: relay.address },
    ZORV_KEYRING_FILE: join(user.folder, "keyring.json"),
  };
  const home = { ...user, env };
  const game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", "Bob"] });
  after(game.stop);

  const first = await startApplication(home);
  const phone = await pair(first.page);
  const party = async () => {
    const { data } = await phone.ask("/status");
    return (data.players as { name: string }[]).map(({ name }) => name);
  };
  assert.deepEqual(await party(), ["Alice", "Bob"]);
  await phone.ask("/action", { action: "set_target_player", payload: { target_player: "1|Bob" } });
  await phone.ask("/action", { action: "give_serial_selected", payload: { serial_text: ITEM } });
  await until("Bob has the item", async () => {
    const { serial_delivery } = (await phone.ask("/status")).data as Partial<BridgeStatus>;
    return serial_delivery?.complete && serial_delivery.players?.[0]?.name === "Bob";
  });
  const desktop = createScriptedPhone(
    async (request) => (await phone.ask("/desktop", request)) as PhoneDesktopReply,
  );
  assert.equal((await desktop.call<{ ok: boolean }>("loadSerialBookmarks")).ok, true);

  assert.deepEqual(await panel.menuItems(), [
    "Open Brassfern",
    "Disable remote access",
    "Quit (remote unavailable until next launch)",
  ]);
  assert.deepEqual(panel.reasonsNotToSleep, ["Brassfern — Remote AFK"]);

  for (const id of await processesOf(home, "--remote-debugging-pipe")) process.kill(id, "SIGKILL");
  await until("the host has seen the browser go", () => first.errors().includes("The browser ended"));
  assert.deepEqual(await party(), ["Alice", "Bob"], "a crashed window is no reason to lose the phone");
  await panel.choose("Open Brassfern");
  await until("the window is back", async () => (await processesOf(home, "--remote-debugging-pipe")).length);
  await panel.choose("Quit (remote unavailable until next launch)");
  assert.equal((await first.ended).code, 0);
  await panel.iconGoes();
  await assert.rejects(phone.ask("/status"), /503/);

  const hidden = launch(home, { args: ["--remote-afk-background"] });
  await until("the phone gets in again", () => party().then(Boolean, () => false));
  assert.deepEqual(await processesOf(home, "--remote-debugging-pipe"), [], "nobody needs a window");
  await panel.choose("Disable remote access");
  await hidden.said("Page ready");
  await until("the phone is out", () =>
    phone.ask("/status").then(
      () => false,
      (error) => /401/.test(error),
    ),
  );
  hidden.child.kill("SIGTERM");
  await hidden.ended;

  const needless = launch(home, { args: ["--remote-afk-background"] });
  await needless.said("Page ready");
});
