import assert from "node:assert/strict";
import type { ChildProcess } from "node:child_process";
import { readFileSync } from "node:fs";
import { Agent, request } from "node:http";
import { connect } from "node:net";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { MovementSettings } from "../../app/features/movement/shared/movement_settings.ts";
import { listLanAddresses } from "../../app/features/phone/host/gateway/lan_addresses.ts";
import type { MobileGatewayInfo } from "../../app/features/phone/shared/mobile_gateway.ts";
import type { RaritySettings } from "../../app/features/rarity/shared/rarity_settings.ts";
import type { SerialBookmark, SerialBookmarksFile } from "../../app/features/saved_items/shared/index.ts";
import type { TravelFavorite, TravelFavorites } from "../../app/features/travel/shared/travel_favorites.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { networkPhone } from "../../practice/services/network_phone.ts";
import { phonePage } from "../../publisher.json";
import { answered, noteCopied, openPage, says } from "../page_steps.ts";
import { scanQr } from "../scan_qr.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

const THORNWICK = "@Ugfs(8Fme!KbT`nT3U#PNEdl";

const skip = !listLanAddresses().length && "this computer is in no network";

let endpointFile: string;
let page: Page;
let game: PracticeGame;
let host: ChildProcess;

before(async () => {
  ({ endpointFile, page, game, host } = await startSession());
});
after(() => game?.stop());

/** What the phone's camera finds on the page. */
async function scan() {
  await page.waitForSelector("#mobileGatewayQr[src]");
  return networkPhone(JSON.parse(scanQr(await page.$eval("img#mobileGatewayQr", ({ src }) => src))));
}

test("a phone that has scanned the QR code gives an item and sees it arrive, until its code is replaced", {
  skip,
}, async () => {
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player]", "Named player: Cara");
  await openPage(page, "Mobile Pairing");
  const phone = await scan();
  await phone.command("set_target_player", { target_player: "1|Bob" });
  const before = game.state.backpacks.get("Bob")?.length;
  const { message } = await phone.command("give_serial_selected", { serial_text: THORNWICK });
  assert.equal(message, "Delivering 1 item(s) to Bob.");
  await until("the phone sees the item arrive", async () => {
    const { data } = await phone.reach("/status");
    return (data.serial_delivery as { complete?: boolean }).complete;
  });
  assert.notEqual(game.state.backpacks.get("Bob")?.length, before);
  // Whoever was named last is named for both.
  await says(page, "[data-named-player]", "Named player: Bob");

  await page.click("#mobileGatewayNewCodeBtn");
  await answered(page, "Phones with the old code are out. ");
  assert.equal((await phone.reach("/status")).status, 401);
  const next = await scan();
  assert.equal((await next.reach("/status")).status, 200);
  const copied = await noteCopied(page);
  await page.click("#mobileGatewayCopyBtn");
  await answered(page, "Pairing details copied to clipboard.");
  const { pairingCode } = await next.call<MobileGatewayInfo>("mobileGatewayGetInfo");
  assert.match(await copied(), new RegExp(`^Pairing code: ${pairingCode}$`, "m"));

  // The phone's own pages have these in place of the computer's dialogs and addresses.
  assert.deepEqual(await next.call("$pcFiles", { operation: "roots" }), { ok: true, roots: [] });
  const route = "/LegitItems/nexus_data_proxy.php?kind=13";
  assert.equal((await next.call<{ status: number }>("$editorFetch", { route })).status, 200);

  // As a phone can.
  await page.evaluate(() => zorv.mobileGatewayStop());
  await page.click("#mobileGatewayRefreshBtn");
  await answered(page, "This is how it is now.");
  assert.equal((await (await scan()).reach("/status")).status, 200);
});

test("page and phone save the same files at the same time, and neither loses or brings back anything", {
  skip,
}, async () => {
  const phone = await scan();
  const ROUNDS = 100;
  /** Adds an entry a round, and deletes every one but the tenths in the next. */
  async function work(
    who: string,
    call: (method: string, ...args: unknown[]) => Promise<unknown>,
    rounds: number,
  ) {
    const time = "2026-01-02T03:04:05Z";
    const item = (id: string) =>
      ({ id, name: id, group: who, serial: "@Uabc", created_at: time, updated_at: time }) as SerialBookmark;
    const favorite = (id: string) =>
      ({
        kind: "map",
        id,
        world: "",
        label: id,
        note: "",
        created_at: time,
        updated_at: time,
      }) as TravelFavorite;
    const isKept = (id: string, round: number) =>
      !id.startsWith(who) || id === `${who}${round}` || Number(id.slice(who.length)) % 10 === 0;
    let items = ((await call("loadSerialBookmarks")) as { data: SerialBookmarksFile }).data;
    let places = ((await call("loadTravelFavorites")) as { data: TravelFavorites }).data;
    for (let round = 0; round < rounds; round++) {
      const id = `${who}${round}`;
      const bookmarks = [...items.bookmarks, item(id)].filter((row) => isKept(row.id, round));
      const favorites = Object.fromEntries(
        Object.entries({ ...places.favorites, [`map:${id}`]: favorite(id) }).filter(([, row]) =>
          isKept(row.id, round),
        ),
      );
      const replies = await Promise.all([
        call("saveSerialBookmarks", { ...items, bookmarks }),
        call("saveTravelFavorites", { version: 1, favorites }),
      ]);
      [items, places] = replies.map((reply) => (reply as { data: unknown }).data) as [
        SerialBookmarksFile,
        TravelFavorites,
      ];
    }
  }
  await Promise.all([
    work("phone", phone.call, ROUNDS),
    page.evaluate(`(${work})("page", (method, ...args) => zorv[method](...args), ${ROUNDS})`),
  ]);
  const expected = ["page", "phone"].flatMap((who) => [
    ...Array.from({ length: ROUNDS / 10 }, (_, ten) => `${who}${ten * 10}`),
    `${who}${ROUNDS - 1}`,
  ]);
  const { data: items } = await phone.call<{ data: SerialBookmarksFile }>("loadSerialBookmarks");
  assert.deepEqual(items.bookmarks.map(({ id }) => id).sort(), expected.sort());
  assert.equal((await phone.reach("/mobile/bookmarks")).data.count, expected.length);
  const { data: places } = await phone.call<{ data: TravelFavorites }>("loadTravelFavorites");
  assert.deepEqual(
    Object.values(places.favorites)
      .map(({ id }) => id)
      .sort(),
    expected,
  );
});

test("a tick on the page or the phone leaves the preset alone that the other has saved meanwhile", {
  skip,
}, async () => {
  const phone = await scan();
  const [load, save] = ["loadMovementSettings", "saveMovementSettings"];
  const withSpeed = ({ preset, ...settings }: MovementSettings, speedScale: string) => ({
    ...settings,
    preset: { ...preset, speedScale },
  });
  const phoneLoads = async () => (await phone.call<{ data: MovementSettings }>(load)).data;
  const isStored = async (speedScale: string, autoApplyOnStart: boolean) => {
    const { preset, ...settings } = await phoneLoads();
    assert.deepEqual([preset.speedScale, settings.autoApplyOnStart], [speedScale, autoApplyOnStart]);
  };
  const savesOnPage = async (speedScale: string) => {
    await page.locator("#movementSpeedScale").fill(speedScale);
    await page.click("#movementSavePresetBtn");
    await says(page, "#movementSavedSummary", "Saved current movement values as the movement preset.");
  };

  // Ticked in a game, it would be applied to that one.
  await game.stop();
  await says(page, "#quickMenuStatus", "Connect to the game");
  await openPage(page, "Movement & Flight");
  await savesOnPage("12");
  await phone.call(save, withSpeed(await phoneLoads(), "21"));
  await page.click("#movementAutoApplySaved");
  await says(page, "#movementSavedSummary", "Auto apply is enabled.");
  assert.equal(await page.$eval("#movementSpeedScale", (field) => (field as HTMLInputElement).value), "21");
  await isStored("21", true);

  await page.click("#movementAutoApplySaved");
  await says(page, "#movementSavedSummary", "Auto apply is disabled.");
  const told = await phoneLoads();
  await savesOnPage("15");
  await phone.call(save, { ...told, autoApplyOnStart: true });
  await isStored("15", true);

  // What the page was told last is older.
  await phone.call(save, withSpeed(await phoneLoads(), "4"));
  game = await startPracticeGame({ endpointFile });
  await says(page, "#movementSavedSummary", "Applied the saved movement preset after the game connected.");
  assert.equal(game.state.movement.get("Bob")?.movement_speed_scale, 4);

  await openPage(page, "Drop Rates & Rarity");
  await page.click("#raritySavePresetBtn");
  await says(page, "#rarityStatus", "Saved current rarity sliders");
  const { data: rarity } = await phone.call<{ data: RaritySettings }>("loadRaritySettings");
  await phone.call("saveRaritySettings", { ...rarity, preset: { ...rarity.preset, epic: 7 } });
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "The preset keeps its saved values, not those shown here.");
  await page.click("#rarityLoadPresetBtn");
  await says(page, "#rarityEpicValue", "7%");
});

/** In megabytes; 0 where the system does not tell. */
function memoryOf({ pid }: ChildProcess): number {
  if (process.platform !== "linux") return 0;
  const [, kilobytes] = /^VmRSS:\s*(\d+)/m.exec(readFileSync(`/proc/${pid}/status`, "utf8")) ?? [];
  return Number(kilobytes) / 1024;
}

test("ten thousand guesses, and people who never say anything, keep no phone out", { skip }, async () => {
  const phone = await scan();
  assert.equal((await phone.reach("/status")).status, 200);
  const { port } = await page.evaluate(() => zorv.mobileGatewayGetInfo());
  const agent = new Agent({ keepAlive: true, maxSockets: 20 });
  // From another address than the phone.
  const guess = (code: number) =>
    new Promise<number>((resolve, reject) => {
      const headers = { "X-ZORV-Pairing-Code": String(code) };
      request({ host: "127.0.0.1", port, path: "/mobile/info", agent, headers }, (reply) =>
        reply.resume().on("end", () => resolve(reply.statusCode ?? 0)),
      )
        .on("error", reject)
        .end();
    });
  const guesses = async (first: number, count: number) => {
    const answers = await Promise.all(Array.from({ length: count }, (_, at) => guess(first + at)));
    return answers.filter((status) => status !== 429).length;
  };
  await guesses(100_000, 1000);
  const before = memoryOf(host);
  const silent = Array.from({ length: 100 }, () => connect(port, "127.0.0.1").on("error", () => {}));
  for (let round = 1; round < 10; round++) assert.equal(await guesses(100_000 + 1000 * round, 1000), 0);
  assert.equal((await phone.reach("/mobile/bookmarks")).status, 200);
  for (const socket of silent) socket.destroy();
  agent.destroy();
  const grown = memoryOf(host) - before;
  assert.ok(grown < 32, `${grown} MB`);
});

test("the news of the phone's app leads to it and to the pairing, and stays away when told to", async () => {
  const ask = async () => {
    await page.focus(".head [data-mobile-app]");
    await page.keyboard.press("Enter");
    await page.waitForSelector("#mobileAnnounceModal img[src]");
    return page.$eval("#mobileAnnounceDontShow", (box) => (box as HTMLInputElement).checked);
  };
  const closed = () => page.waitForFunction(() => !document.getElementById("mobileAnnounceModal"));
  await openPage(page, "Mobile Pairing");
  assert.equal(await ask(), true, "stories do without");
  const picture = await page.$eval("#mobileAnnounceModal img", ({ src }) => src);
  assert.equal(scanQr(picture), phonePage);
  await page.click("#mobileAnnounceDontShow");
  await page.click("#mobileAnnounceDismissBtn");
  await closed();
  assert.equal(await ask(), false);
  await page.click("#mobileAnnounceDontShow");
  await page.keyboard.press("Escape");
  await closed();
  // It stands in the header as well.
  await openPage(page, "Credits");
  await page.$eval(".support-panel [data-mobile-app]", (button) => (button as HTMLElement).click());
  await page.waitForSelector("#mobileAnnounceDontShow:checked");
  await page.click("#mobileAnnounceGatewayBtn");
  await page.waitForSelector("#mobileGatewayStatus:is(.ok, .warning)", { visible: true });
});
