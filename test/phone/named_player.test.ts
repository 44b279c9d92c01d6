import assert from "node:assert/strict";
import { dirname } from "node:path";
import { after, before, beforeEach, test } from "node:test";
import type { Page } from "puppeteer-core";
import { listLanAddresses } from "../../app/features/phone/host/gateway/lan_addresses.ts";
import { selectedTargetFromStatus, targetNameFromValue } from "../../app/shared/player_value.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { type NetworkPhone, networkPhone } from "../../practice/services/network_phone.ts";
import { homeIn } from "../application.ts";
import { assertNoneAstray, MONEY, moneyFor, oneOf, somebodyIn, unsettle } from "../crossing_commands.ts";
import { answered, openPage, pastWelcome, readStatus, says, saysNoMore } from "../page_steps.ts";
import { scanQr } from "../scan_qr.ts";
import { restart, startSession } from "../session.ts";
import { until } from "../until.ts";

const skip = !listLanAddresses().length && "this computer is in no network";

let page: Page;
let game: PracticeGame;
let phone: NetworkPhone;
let profile: string;

/** A phone that scans what the page shows, with which the page then goes on. */
async function pair(): Promise<NetworkPhone> {
  await openPage(page, "Mobile Pairing");
  await page.waitForSelector("#mobileGatewayQr[src]");
  const code = scanQr(await page.$eval("img#mobileGatewayQr", ({ src }) => src));
  await openPage(page, "Currency & Vault Keys");
  return networkPhone(JSON.parse(code));
}

before(async () => {
  ({ page, game, profile } = await startSession());
  if (!skip) phone = await pair();
});

// Whoever clicks again at once in the same place means whom the button named before, and a fast machine is that quick.
beforeEach(() => page.mouse.move(0, 0));

const cashOf = (name: string) => game.state.characters.get(name)?.currencies.Cash;

test("page and phone have one named player, and a click means whom its user sees", { skip }, async () => {
  await page.select("#targetSelect", "3|Dan");
  await says(page, "[data-named-player].ok", "Named player: Dan");
  const refused = { ok: false, message: "Dan is named now. Nothing was sent: look, then try again." };
  assert.deepEqual(await phone.command("kick_player"), refused);

  await phone.command("set_target_player", { target_player: "1|Bob" });
  // The page still shows Dan, and its user means him.
  await page.select('[data-zorv-panel="boost-scope"] > .applies select', "player:3|Dan");
  await page.click('[data-action="max_currency"]');
  await answered(page, "Dan: ");
  assert.deepEqual([cashOf("Bob") ?? 0, cashOf("Dan")], [0, 2_147_483_647]);

  assert.equal((await phone.reach("/status")).data.selected_player, "Dan");
  await phone.command("set_target_player", { target_player: "1|Bob" });
  await says(page, "[data-named-player].ok", "Named player: Bob");
  assert.equal((await phone.command("max_currency")).message, "Bob: 2147483647 Cash.");
});

test("whom a phone has named stays named after a click for another player", { skip }, async () => {
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await phone.command("set_target_player", { target_player: "1|Bob" });
  await page.select('[data-zorv-panel="boost-scope"] > .applies select', "scope:local");
  await page.click('[data-action="max_currency"]');
  await answered(page, "Alice: ");
  await says(page, "[data-named-player].ok", "Named player: Bob");
});

test("whom a phone had named does not come back once the user has chosen nobody", { skip }, async () => {
  await until("the game names him again", () => game.state.selected_player === "Bob");
  await page.select("#targetSelect", "");
  await until("the game names the user himself", () => game.state.selected_player === "Alice");
  await readStatus(page);
  await says(page, "[data-named-player]", "Named player: none");
});

test("a phone that waits for a slow command holds up nothing on the computer", { skip }, async () => {
  await phone.command("set_target_player", { target_player: "1|Bob" });
  const held = game.holdNext("max_eridium");
  assert.equal((await phone.reach("/status")).data.selected_player, "Bob");
  const slow = phone.command("max_eridium");
  const goOn = await held;
  await page.select('[data-zorv-panel="boost-scope"] > .applies select', "player:2|Cara");
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await page.click('[data-action="max_currency"]');
  await answered(page, "Cara: ");
  goOn();
  assert.equal((await slow).message, "Bob: 2147483647 eridium.");
});

test("whom a phone names while the page runs through all players stays named", { skip }, async () => {
  // The run has just named him as well, once as the first player and once as the last one.
  for (const [named, chosen] of [
    ["3|Dan", "0|Alice"],
    ["1|Bob", "3|Dan"],
  ] as const) {
    await page.select("#targetSelect", named);
    await says(page, "[data-named-player].ok", `Named player: ${targetNameFromValue(named)}`);
    await page.select('[data-zorv-panel="boost-scope"] > .applies select', "scope:all");
    // To click again in the same place in haste would mean what was there before.
    await page.mouse.move(0, 0);
    let held = game.holdNext("max_currency");
    await page.click('[data-action="max_currency"]');
    let goOn = await held;
    while (game.state.selected_player !== targetNameFromValue(chosen)) {
      held = game.holdNext("max_currency");
      goOn();
      goOn = await held;
    }
    await phone.command("set_target_player", { target_player: chosen });
    goOn();
    await answered(page, "Done for Me, Bob, Cara, Dan.");
    await until("the game names him again", () => game.state.selected_player === targetNameFromValue(chosen));
    await says(page, "[data-named-player].ok", "Named player: ");
  }
});

test("several things that drop beside a player do so beside him, whoever is named meanwhile", {
  skip,
}, async () => {
  await openPage(page, "Random Loot Pools");
  await says(page, "#itempoolSummary", "250 shown");
  const choose = (picker: string, value: string) =>
    page.select(`[data-zorv-panel=item-pool-main] [data-target-picker=${picker}] select`, value);
  await choose("spawn-near", "selected");
  await answered(page, "Things appear near: selected.");
  await choose("named-player", "2|Cara");
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await says(page, "#targetSummary", "Boost scope: Named player | Cara");
  await page.select("#itempoolList", "ItemPool_RareRepkits", "ItemPool_EpicRepkits");
  const held = game.holdNext("spawn_itempool");
  await page.click("#spawnItempoolBtn");
  const goOn = await held;
  await phone.command("set_target_player", { target_player: "1|Bob" });
  goOn();
  await answered(page, "Spawned 2 of 2 item pools.");
  const places = game.state.ground_loot.flatMap(({ pool, near }) => (pool ? [near] : []));
  assert.deepEqual(places, ["Cara", "Cara"]);
  await openPage(page, "Currency & Vault Keys");
});

/** From the page; the phone sends several times as many. */
const CLICKS = Number(process.env.CLICKS ?? 100);

/** Its user names players and gives each his money, as fast as he can click. */
async function playOnPage(): Promise<void> {
  await page.evaluate(
    async (money, clicks) => {
      const { state } = window as unknown as { state: { selectedTarget: string; publicBoostScope: string } };
      const find = <Field extends HTMLElement>(id: string) => document.getElementById(id) as Field;
      const players = find<HTMLSelectElement>("targetSelect");
      for (let click = 0; click < clicks; click++) {
        if (Math.random() < 0.3 || !state.selectedTarget) {
          players.selectedIndex = Math.floor(Math.random() * players.length);
          players.dispatchEvent(new Event("change", { bubbles: true }));
        }
        // Once she has named herself, her boosts are for her, whomever others name.
        const isForMe = state.publicBoostScope === "local";
        const [kind = ""] = money[isForMe ? "Alice" : state.selectedTarget.replace(/^.*\|/, "")] ?? [];
        find<HTMLSelectElement>("currencyKind").value = kind;
        if (kind) find("giveCurrencyBtn").click();
        await new Promise((resolve) => setTimeout(resolve, Math.random() * 30));
      }
    },
    MONEY,
    CLICKS,
  );
  await saysNoMore(page, "body", "Sending...");
}

async function playOnPhone(isOver: () => boolean): Promise<void> {
  for (let seen = ""; !isOver(); ) {
    const wish = seen ? oneOf(["look", "name", "give", "give", "give"]) : "look";
    if (wish === "look") seen = selectedTargetFromStatus((await phone.reach("/status")).data);
    else if (wish === "name") {
      seen = selectedTargetFromStatus(
        await phone.command("set_target_player", { target_player: somebodyIn(game) }),
      );
    } else {
      const { message } = await phone.command("give_currency", moneyFor(seen));
      if (/Nothing was sent/.test(String(message))) seen = "";
    }
  }
}

async function playGame(isOver: () => boolean): Promise<void> {
  while (!isOver()) await unsettle(game);
}

test("however their commands cross, each reaches whom its sender saw, or nobody", { skip }, async () => {
  for (const start of ["first", "second"]) {
    if (start === "second") {
      await game.stop();
      game = await startPracticeGame({ endpointFile: homeIn(dirname(profile)).endpointFile });
      after(game.stop);
      page = await restart();
      await pastWelcome(page);
      phone = await pair();
    }
    game.state.characters.clear();
    // Boosts are for the page's own user until he first names somebody.
    await page.select("#targetSelect", "1|Bob");
    let isOver = false;
    const others = [playOnPhone(() => isOver), playGame(() => isOver)];
    await playOnPage().finally(() => {
      isOver = true;
    });
    await Promise.all(others);

    assert.ok(assertNoneAstray(game));
  }
});
