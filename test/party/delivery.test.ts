import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, changeLayout, openPage, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

let time = 0;

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob", "Cara"], () => time));
  await openPage(page, "Give Items by Serial");
});

const line = (text: string) => answered(page, text);
const choose = (whom: string) => page.select("#boostSerialTo", whom);
async function give(whom: string): Promise<void> {
  await choose(whom);
  await page.click("#boostSerialGiveBtn");
}
const offers = (text: string) => says(page, "#boostSerialGiveBtn", text);
const sent = () => game.requests.filter(({ body }) => String(body.action).startsWith("give_serial_"));

async function chooseNobody(): Promise<void> {
  for (const list of ["#boostSerialTargetSelect", "#targetSelect"]) await page.select(list, "");
  await offers("Give to me");
  await until("the game names the user himself", () => game.state.selected_player === "Alice");
}

test("codes reach every backpack, as many of each as asked for", async () => {
  await give("all");
  await line("Paste at least one serial before sending.");
  await page.type("#boostSerialText", "@Uaaa @Ubbb");
  await page.locator("#boostSerialCopies").fill("3");
  await give("all");
  await line("Delivery accepted:");
  const [{ body } = { body: {} }, ...others] = sent();
  assert.deepEqual(others, []);
  assert.deepEqual(body, {
    action: "give_serial_all",
    payload: {
      serial_text: "@Uaaa\n@Uaaa\n@Uaaa\n@Ubbb\n@Ubbb\n@Ubbb",
      serial_override_level: false,
      serial_level: 70,
      code_delivery_level: 70,
    },
    timeout: 3,
  });
  await says(page, "#activityOutput", "Serial Rewards: 2 serial(s) × 3 = 6 total.");
  time += 400;
  await page.click("#statusBtn");
  await says(page, "#zorvBulkMessage", "Delivering item 2 of 6.");
  time += 5 * 400;
  await page.click("#statusBtn");
  await says(page, "#activityOutput", "SDK serial delivery: Delivered 18 item(s).");
  for (const name of ["Alice", "Bob", "Cara"]) {
    const codes = game.state.backpacks
      .get(name)
      ?.slice(-6)
      .map(({ serial }) => serial);
    assert.deepEqual(codes, ["@Uaaa", "@Uaaa", "@Uaaa", "@Ubbb", "@Ubbb", "@Ubbb"], name);
  }
  await line("6 items have arrived: Me, Bob, Cara.");
  // What is pasted next is meant alone.
  await page.focus("#boostSerialText");
  await page.keyboard.down("Control");
  for (const key of ["a", "x", "v", "v"] as const) await page.keyboard.press(key);
  await page.keyboard.up("Control");
  assert.equal(
    await page.$eval("#boostSerialText", (box) => (box as HTMLTextAreaElement).value),
    "@Uaaa @Ubbb",
  );
  // In place of one of them, it leaves the other.
  await page.$eval("#boostSerialText", (box) => (box as HTMLTextAreaElement).setSelectionRange(6, 11));
  await page.keyboard.down("Control");
  await page.keyboard.press("v");
  await page.keyboard.up("Control");
  assert.equal(
    await page.$eval("#boostSerialText", (box) => (box as HTMLTextAreaElement).value),
    "@Uaaa @Uaaa @Ubbb",
  );
  const told = await page.$eval("#boostSerialStatus", ({ textContent }) => textContent ?? "");
  assert.doesNotMatch(told, /arrived/, "the next codes have not");
});

test("to choose sends nothing, and the button says whom it reaches, whoever comes and leaves", async () => {
  const before = sent().length;
  const { players } = game.state;
  await offers("Give to 3 players");
  await choose("nonhost");
  await offers("Give to 2 players");
  game.state.players = players.slice(0, 2);
  await page.click("#statusBtn");
  await offers("Give to Bob");
  game.state.players = players;
  await page.click("#statusBtn");
  await offers("Give to 2 players");
  await choose("local");
  await offers("Give to me");
  assert.equal(sent().length, before);
});

test("whoever is chosen here gets the items, whoever is named for other things, and nobody in his place", async () => {
  const name = async (player: string, label: string) => {
    await page.select("#targetSelect", player);
    await says(page, "[data-named-player].ok", `Named player: ${label}`);
  };
  const join = async (...names: string[]) => {
    game.state.players = ["Alice", ...names].map((name, index) => ({ index, name }));
    await readStatus(page);
  };
  await name("2|Cara", "Cara");
  await offers("Give to me");
  await says(page, "#bl4SendBtn", "Give to me");
  await choose("selected");
  await name("1|Bob", "Bob");
  await offers("Give to Cara");

  await join("Bob");
  await page.waitForSelector('#boostSerialGiveBtn[data-added="Choose a player"]');
  await choose("selected");
  await join("Bob", "Eve", "Dan", "Cara");
  await offers("Give to Cara");
  // Of whom there is no name yet, only the slot tells who he is.
  for (const [who, text] of [
    ["", "Give to Unknown player"],
    ["Dan", "Give to Dan"],
    ["Eve", "Give"],
  ] as const) {
    await join("Bob", who);
    if (!who) await page.select("#boostSerialTargetSelect", "2");
    await page.waitForFunction(
      (text) => document.querySelector("#boostSerialGiveBtn")?.textContent === text,
      {},
      text,
    );
  }
  // Of two with one name, the other one is not meant either.
  await join("Bob", "Bob");
  await page.focus("#boostSerialTargetSelect");
  await page.select("#boostSerialTargetSelect", "1|Bob");
  await offers("Give to Bob (1)");
  await join("Bob");
  await page.waitForSelector('#boostSerialGiveBtn[data-added="Choose a player"]');
  await join("Bob", "Cara");
  await chooseNobody();
  // Whom the list shows, he has been named for something else. To pick him there is a choice all the same.
  await name("1|Bob", "Bob");
  await offers("Give to me");
  await page.click("#boostSerialTargetSelect");
  await page.keyboard.press("Enter");
  await offers("Give to Bob");
  await chooseNobody();
});

test("nothing goes to a player who has come into another one's place right before the click", async () => {
  const before = sent().length;
  await choose("selected");
  game.state.selected_player = "Bob";
  await page.click("#statusBtn");
  await offers("Give to Bob");
  await page.evaluate(() => {
    const { state } = window as unknown as { state: { selectedTarget: string } };
    // Whatever was drawn late before he is named tells nothing of him.
    window.addEventListener("zorv-targets-changed", function click() {
      if (!state.selectedTarget.includes("Cara")) return;
      window.removeEventListener("zorv-targets-changed", click);
      document.querySelector<HTMLElement>("#boostSerialGiveBtn")?.click();
    });
  });
  game.state.selected_player = "Cara";
  await page.click("#statusBtn");
  await line("Give to Cara Cara has just been named. Nothing was sent");
  assert.equal(sent().length, before);
  await chooseNobody();
});

test("the named player is sure before anything is sent to him", async () => {
  const before = sent().length;
  await give("selected");
  await line("Choose a named player first.");
  // Whoever chooses in the list leaves the button, and comes back to it.
  await page.mouse.move(0, 0);
  await choose("all");
  await page.select("#boostSerialTargetSelect", "1|Bob");
  await offers("Give to Bob");
  game.answerNext("refused", "set_target_player");
  await give("selected");
  await line("The practice game was told to refuse this.");
  assert.equal(sent().length, before);
  // A present for him makes him nobody's target.
  await says(page, "[data-named-player]", "Named player: none");
});

test("the line tells of the rewards, no longer of the delivery before", async () => {
  await page.click("#boostOpenRewardsBtn");
  await line("Done.");
  assert.ok(await page.$(".line.ok"));
  assert.ok(game.requests.some(({ body }) => body.action === "rewards_open_everyone"));
});

test("a mod that is too old to deliver is said to be so, not in its own words", async () => {
  game.answerNext("unknown", "give_serial_local");
  await give("local");
  await line("The game mod does not know this yet.");
});

test("a code that is cut off is said to be so beside the button, for as long as it is there", async () => {
  const fill = (codes: string) => page.locator("#boostSerialText").fill(codes);
  const whole = "@Ugfs(8Fme!KbT`nT3U#PNEdl";
  await fill(`${whole} ${whole.slice(0, -6)}`);
  await says(page, "#boostSerialStatus", "or one of its characters is wrong. @Ugfs(8Fme!K…");
  await openPage(page, "Item Validation");
  await openPage(page, "Give Items by Serial");
  await line("This item code ends too early");
  await fill(whole);
  await page.waitForFunction(
    () => !document.querySelector("#boostSerialStatus")?.textContent?.includes("too early"),
  );
  await fill("@Uaaa @Ubbb");
});

test("codes that were cleared away can be had back", async () => {
  const codes = () => page.$eval("#boostSerialText", (box) => (box as HTMLTextAreaElement).value);
  await says(page, "#boostSerialStatus", "This is no item code");
  await page.click("#boostClearSerialsBtn", { count: 2 });
  await line("Cleared local serial input.");
  const told = await page.$eval("#boostSerialStatus", ({ textContent }) => textContent ?? "");
  assert.doesNotMatch(told, /no item code/, "to take that away later moves the button beside it");
  assert.equal(await codes(), "");
  await page.locator("#boostSerialStatus button").click();
  await line("Your codes are back.");
  assert.equal(await codes(), "@Uaaa @Ubbb");
});

test("the codes are pinned to the Quick Menu for whoever is chosen, or for another command's players", async () => {
  const slot = (at: number) => {
    const { action, payload } = game.state.quick_menu.layout.pages[0]?.[at] ?? {};
    const { serial_text, serial_override_level, serial_level } = recordOf(payload);
    return [action, serial_text, serial_override_level, serial_level];
  };
  await page.locator("#boostSerialLevel").fill("33");
  await page.select("#boostSerialOverride", "true");
  const codes = "@Uaaa\n@Uaaa\n@Uaaa\n@Ubbb\n@Ubbb\n@Ubbb";
  await choose("nonhost");
  await page.click("#boostSerialPinBtn");
  await page.locator("#quickMenuAddConfirmBtn").click();
  await line("Pinned Give Serial Nonhost to page 1, slot 1.");
  assert.deepEqual(slot(0), ["give_serial_nonhost", codes, true, 33]);
  await page.click('[data-quick-menu-slot="1"]');
  await page.select("#quickMenuActionSelect", "give_serial_all");
  await page.click("#quickMenuSaveSlotBtn");
  await says(page, "#quickMenuSelectedSummary", "Page 1, slot 2: Give Serial All");
  assert.deepEqual(slot(1), ["give_serial_all", codes, true, 33]);
  await openPage(page, "Give Items by Serial");
});

test("the level goes as far as the game does", async () => {
  // The player has typed it before the game has told how far.
  const speak = game.answerEvery("broken", "/status");
  await readStatus(page);
  await page.locator("#boostSerialLevel").fill("99");
  await page.select("#boostSerialOverride", "true");
  await give("local");
  await line("The game is not connected.");
  speak();
  game.state.status = { game_parameters: { item_level_cap: 80 } };
  await page.click("#statusBtn");
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>("#boostSerialLevel")?.max === "80",
  );
  await give("local");
  await line("Give to me Delivery accepted:");
  const payload = sent().at(-1)?.body.payload as Record<string, unknown>;
  assert.deepEqual([payload.serial_override_level, payload.serial_level], [true, 80]);
});

test("whoever plays alone reads that there are no guests, before and after a click for them", async () => {
  const before = sent().length;
  game.state.players = game.state.players.slice(0, 1);
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "1 player");
  await give("nonhost");
  await line("Give There are no guests.");
  assert.equal(sent().length, before);
  await openPage(page, "Movement & Flight");
  await page.select("#movementScope", "others");
  await says(page, '[data-whom="#movementScope"]', "There are no guests.");
  await openPage(page, "Give Items by Serial");
});

test("the log goes on in another layout, and tells of no delivery once more", async () => {
  const logged = () =>
    page.evaluate(() => (window as unknown as { state: { activity: string[] } }).state.activity);
  time += 60_000;
  await page.click("#statusBtn");
  await page.waitForSelector("#zorvBulkProgress[hidden]");
  const before = await logged();
  for (let change = 0; change < 2; change++) {
    await changeLayout(page);
    await says(page, "#liveSummary", "1 player");
  }
  const after = await logged();
  assert.deepEqual(after.slice(0, before.length), before);
  assert.doesNotMatch(after.slice(before.length).join("\n"), /delivery/);
  await says(page, "#activityOutput", "SDK serial delivery: Delivered 18 item(s).");
});

test("without the game nothing is sent, and the line says what to do", async () => {
  await game.stop();
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "Game not connected");
  await openPage(page, "Give Items by Serial");
  await page.type("#boostSerialText", "@Uaaa");
  await give("all");
  await line("The game is not connected. Start Borderlands 4");
});
