import assert from "node:assert/strict";
import { before, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { STATUS_LAG_MS } from "../../app/shared/bridge.ts";
import { backpackFor } from "../../practice/features/items.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, holdClock, openPage, readStatus, says, saysNoMore } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

/** While the game's time stands still, what it has queued stays there. */
let stoppedAt = 0;

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob", "Cara"], () => stoppedAt || Date.now()));
});

/** The commands that reach the game while something is done, by name. Lists, the page asks for by itself. */
async function sentDuring(run: () => Promise<unknown>): Promise<string[]> {
  const commands = () =>
    game.requests
      .filter(({ path }) => path === "/action")
      .map(({ body }) => String(body.action))
      .filter((action) => !action.endsWith("_list"));
  const before = commands().length;
  await run();
  return commands().slice(before);
}

const choose = (panel: string, value: string) =>
  page.select(`[data-zorv-panel="${panel}"] > .applies select`, value);

const answer = (text: string) => says(page, "#boostOutput", text);

/** After commands for others, the game comes back to whom the user has named. */
const names = (player: string) =>
  until(`the game names ${player}`, () => game.state.selected_player === player);

test("a boost for everybody names one player after the other, and counts", async () => {
  await openPage(page, "Currency & Vault Keys");
  /** What the button adds to its own words. */
  const hits = () =>
    page.$eval('[data-action="max_currency"]', (button) => getComputedStyle(button, "::after").content);
  assert.equal(await hits(), '"for me"');
  await choose("boost-scope", "scope:all");
  assert.equal(await hits(), '"for 3 players"');
  const sent = await sentDuring(async () => {
    await page.click('[data-action="max_currency"]');
    await answer("max_currency finished for All players: 3 ok, 0 failed.");
    await answered(page, "Done for Me, Bob, Cara.");
  });
  assert.deepEqual(sent.slice(0, 6), Array(3).fill(["set_target_player", "max_currency"]).flat());
  const cash = ["Alice", "Bob", "Cara"].map((name) => game.state.characters.get(name)?.currencies.Cash);
  assert.deepEqual(cash, Array(3).fill(2_147_483_647));
  // That it worked for the last one says nothing of the others.
  game.answerNext("refused", "max_eridium");
  await page.click('[data-action="max_eridium"]');
  await says(page, ".answer.warning", "Done for Bob, Cara. Me: The practice game was told to refuse this.");
  await names("Alice");
});

test("a run follows who changes slot, and passes over who leaves", async () => {
  const { players } = game.state;
  const sent = await sentDuring(async () => {
    const held = game.holdNext("max_eridium");
    await page.click('[data-action="max_eridium"]');
    const goOn = await held;
    game.state.players = [
      { index: 0, name: "Alice" },
      { index: 1, name: "Cara" },
    ];
    await page.click("#statusBtn");
    await says(page, "#liveSummary", "2 players");
    goOn();
    await answer("max_eridium finished for All players: 2 ok, 1 failed.");
    await answered(page, "Done for Me, Cara. Bob: has left the party");
  });
  assert.equal(sent.filter((action) => action === "max_eridium").length, 2);
  assert.ok(game.requests.some(({ body }) => JSON.stringify(body.payload) === '{"target_player":"1|Cara"}'));
  game.state.players = players;
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "3 players");
});

test("whoever has only changed his slot during a run was chosen by nobody", async () => {
  const { players } = game.state;
  let goOn = () => {};
  for (const name of ["Alice", "Bob", "Cara"]) {
    const held = game.holdNext("max_eridium");
    if (name === "Alice") await page.click('[data-action="max_eridium"]');
    goOn();
    goOn = await held;
    assert.equal(game.state.selected_player, name);
  }
  game.state.players = [
    { index: 0, name: "Alice" },
    { index: 1, name: "Cara" },
  ];
  goOn();
  await answered(page, "Done for Me, Bob, Cara.");
  await names("Alice");
  await readStatus(page);
  await says(page, "[data-named-player]", "Named player: none");
  game.state.players = players;
  await readStatus(page);
});

test("whoever is about to choose by the keys still means the same when somebody joins or leaves", async () => {
  const { players } = game.state;
  await page.focus('[data-zorv-panel="boost-scope"] [data-chooses="scope:nonhost"]');
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("data-chooses"));
  game.state.players = [...players, { index: 3, name: "Dan" }];
  for (const party of [players, players.slice(0, 2), players]) {
    await readStatus(page);
    assert.equal(await focused(), "scope:nonhost");
    game.state.players = party;
  }
  await readStatus(page);

  const list = '[data-zorv-panel="boost-currency"] [data-target-picker] select';
  const join = async (...names: string[]) => {
    game.state.players = names.map((name, index) => ({ index, name }));
    await readStatus(page);
  };
  await join("Alice", "Bob", "Cara", "Dan");
  await page.$eval(list, (list) => list.closest("details")?.setAttribute("open", ""));
  await page.focus(list);
  await page.select(list, "2|Cara");
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await join("Alice", "Cara", "Dan");
  const chosen = () => page.$eval(list, ({ value }) => value);
  assert.equal(await chosen(), "1|Cara");
  // A phone may name another one after him: the list says whom the next click reaches.
  const nameDan = async () => {
    game.state.selected_player = "Dan";
    await until("the list has Dan", async () => {
      await readStatus(page);
      return (await chosen()) === "2|Dan";
    });
  };
  await nameDan();
  // Whoever has chosen himself still boosts himself then.
  await page.select(list, "0|Alice");
  await says(page, "[data-named-player].ok", "Named player: Me");
  await nameDan();
  await says(page, "[data-whom=boosts]", "Boosts go to me");
  await page.select(list, "");
  await names("Alice");
  game.state.players = players;
  await readStatus(page);
});

test("a run ends before the next player when the user says so, or names somebody", async () => {
  const cancel = () => page.locator(".answer button").click();
  const stops: [string, () => Promise<unknown>][] = [
    ["Cancelled.", cancel],
    [
      "Cancelled — named player changed while scoped boost was running.",
      () => page.select("#targetSelect", "2|Cara"),
    ],
  ];
  for (const [reason, stop] of stops) {
    await choose("boost-scope", "scope:all");
    const sent = await sentDuring(async () => {
      const held = game.holdNext("max_eridium");
      await page.click('[data-action="max_eridium"]');
      const goOn = await held;
      await stop();
      goOn();
      await answer(reason);
      await answer("max_eridium cancelled for All players after 1 ok, 0 failed.");
      await answered(page, "Cancelled. Done for Me.");
    });
    assert.equal(sent.filter((action) => action === "max_eridium").length, 1, reason);
  }
  await names("Cara");
  // Also while the game is still told whom it is for.
  await choose("boost-scope", "scope:all");
  const sent = await sentDuring(async () => {
    const held = game.holdNext("set_target_player");
    await page.click('[data-action="max_eridium"]');
    const goOn = await held;
    await cancel();
    goOn();
    await answer("max_eridium cancelled for All players after 0 ok, 0 failed.");
    await answered(page, "Cancelled. Done for nobody.");
  });
  assert.ok(!sent.includes("max_eridium"));
  await names("Cara");
});

test("a change of layout does not stop a run in the middle unasked", async () => {
  await choose("boost-scope", "scope:all");
  const held = game.holdNext("max_eridium");
  await page.click('[data-action="max_eridium"]');
  const goOn = await held;
  await page.$eval(".workspace-mode-button", (button) => (button as HTMLElement).click());
  await says(page, "#confirmText", "Your commands have not reached everybody yet.");
  await page.keyboard.press("Escape");
  goOn();
  await answer("max_eridium finished for All players: 3 ok, 0 failed.");
  await page.waitForFunction(() => window.dispatchEvent(new Event("beforeunload", { cancelable: true })));
});

test("quick clicks on a slow game are as many commands, each for whom it was meant, in their order", async () => {
  await openPage(page, "Currency & Vault Keys");
  await choose("boost-scope", "scope:local");
  const clicked = ["max_currency", "max_eridium", "max_currency", "max_eridium", "max_currency"];
  const reached: unknown[] = [];
  const sent = await sentDuring(async () => {
    const held = game.holdNext("set_target_player");
    // All at once: the game is waited for no longer than eight seconds.
    await page.evaluate((clicked) => {
      for (const action of clicked) document.querySelector<HTMLElement>(`[data-action="${action}"]`)?.click();
    }, clicked);
    // The host gets them, although another player is named meanwhile.
    await page.select("#targetSelect", "1|Bob");
    (await held)();
    await names("Bob");
  });
  for (const { body } of game.requests) if (clicked.includes(String(body.action))) reached.push(body.action);
  assert.deepEqual(
    sent.filter((action) => action.startsWith("max_")),
    clicked,
  );
  assert.deepEqual(reached.slice(-clicked.length), clicked);
  await says(page, "[data-named-player].ok", "Named player: Bob");

  // Whoever goes on to the next friend has taken nothing back of what he has clicked for the one before.
  game.state.characters.clear();
  const busy = game.holdNext("max_currency");
  await page.click('[data-action="max_currency"]');
  const goOn = await busy;
  for (const player of ["1|Bob", "2|Cara"]) {
    await choose("boost-scope", `player:${player}`);
    await page.$eval('[data-action="max_eridium"]', (button) => (button as HTMLElement).click());
  }
  goOn();
  await until("both have got it", () =>
    ["Bob", "Cara"].every((name) => game.state.characters.get(name)?.currencies.eridium === 2_147_483_647),
  );

  // He does not mean whom a phone names before the game comes to his click, where he has named nobody.
  await page.select("#targetSelect", "");
  await names("Alice");
  const cleared = game.holdNext("clear_external_log");
  const late = await sentDuring(async () => {
    await page.$eval("#clearBridgeLogBtn", (button) => (button as HTMLElement).click());
    const goOn = await cleared;
    await page.$eval('[data-action="devperk_0"]', (button) => (button as HTMLElement).click());
    game.state.selected_player = "Cara";
    await sleep(STATUS_LAG_MS);
    await readStatus(page);
    await says(page, "[data-named-player]", "Named player: Cara");
    goOn();
    await saysNoMore(page, "body", "Sending...");
  });
  assert.deepEqual(late, ["clear_external_log"]);
});

test("what is clicked while the game is silent waits for it, and is for whom its user saw then", async () => {
  const press = (...buttons: string[]) =>
    page.evaluate((buttons) => {
      for (const button of buttons) document.querySelector<HTMLElement>(button)?.click();
    }, buttons);
  const boost = (action: string) => `[data-action="${action}"]`;
  const clicked = (sent: string[]) => sent.filter((action) => action !== "set_target_player");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob");
  await choose("boost-scope", "scope:local");

  // Whoever is next asks again whether it is there.
  let speak = game.fallSilent();
  const next = await sentDuring(async () => {
    await press(boost("max_currency"), boost("max_eridium"));
    await answered(page, "The game does not answer, as while it loads a map. Nothing was sent");
    const heard = game.holdNext("max_eridium");
    speak();
    (await heard)();
  });
  assert.deepEqual(clicked(next), ["max_eridium"]);

  // That it is not connected is no news before that.
  await says(page, "#liveSummary", "3 players");
  speak = game.fallSilent();
  await says(page, "#liveSummary", "Game not connected");
  // Whoever clicks while somebody still looks for the game gets that one's answer, which may be due at this moment.
  const looks = () => game.requests.filter(({ path }) => path === "/bridge-info").length;
  const before = looks();
  await until("somebody looks for the game anew", () => looks() > before);
  const later = await sentDuring(async () => {
    await press(boost("max_eridium"), boost("max_all"));
    // He already chooses for his next click. Whom the game names once it is back, he has not seen.
    await press('[data-boost-scope="selected"]', boost("max_currency"), boost("devperk_0"));
    await press("#quickMenuRepeatDropBtn", "#quickMenuLockToggleBtn", "#kickTargetBtn");
    // Nothing asks him yet, and he clicks again.
    await press('[data-dev-scope="all"]', ...Array(3).fill(boost("chaos_drop_backpack_targeted")));
    const lost = game.holdNext("/status");
    speak();
    await says(page, "#confirmText", "Drop the whole backpack of Me, Bob, Cara?");
    await page.keyboard.press("Escape");
    await answered(page, "Bob has just been named. Nothing was sent");
    await says(page, '[data-zorv-panel="boost-target"]', "The game has not said yet who is named.");
    await page.waitForFunction(() => document.body.textContent?.includes("Cancelled. ×3"));
    await saysNoMore(page, "body", "Sending...");
    (await lost)();
  });
  assert.deepEqual(clicked(later), ["max_eridium", "max_all"]);
  const maxAll = game.requests.findLast(({ body }) => body.action === "max_all");
  assert.deepEqual(maxAll?.body.payload, { party_indices: [0] });
});

test("commands for a player wait for a game that puts off naming him, and reach nobody else", async () => {
  await openPage(page, "Players & Targets");
  await page.select("#xpTrack", "vaultcard_xp_5");
  await page.$eval("input#xpLevelSlider", (slider) => {
    slider.value = "9000";
    slider.dispatchEvent(new Event("input"));
  });
  // Sooner, the game's status could be from before the last one was named, and she would be named once more.
  await sleep(STATUS_LAG_MS);
  stoppedAt = Date.now();
  game.answerNext("queued", "set_target_player");
  const sent = await sentDuring(async () => {
    await page.select("#targetSelect", "2|Cara");
    await says(page, "[data-named-player]", "Setting target Cara...");
    // He is named already: to choose him again takes nothing back.
    await page.$eval("#setLevelBtn", (button) => (button as HTMLElement).click());
    await page.click('[data-boost-scope="selected"]');
    await says(page, '[data-zorv-panel="boost-levels"]', "Sending...");
    stoppedAt = 0;
    await until("the game hears of the level", () =>
      game.requests.some(({ body }) => body.action === "set_level"),
    );
  });
  assert.deepEqual(sent.slice(0, 2), ["set_target_player", "set_level"]);
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await readStatus(page);
  await says(page, "#playerReadbackCards", "Card 5: 9,000");
});

test("nothing is sent for a player whom the game has not confirmed, until its status names him", async () => {
  game.answerNext("broken", "set_target_player");
  await page.select("#targetSelect", "1|Bob");
  await page.waitForSelector("[data-named-player].bad");
  const sent = await sentDuring(async () => {
    for (const button of ["#kickTargetBtn", "#setLevelBtn", "#mayhemBoostBtn", '[data-action="devperk_1"]']) {
      await page.$eval(button, (button) => (button as HTMLElement).click());
      await page.waitForFunction(
        (button) =>
          document
            .querySelector(button)
            ?.closest(".panel")
            ?.textContent?.includes("The game has not confirmed the named player."),
        {},
        button,
      );
    }
  });
  assert.deepEqual(sent, []);
  game.state.selected_player = "Bob";
  await says(page, "[data-named-player].ok", "Named player: Bob");
  await page.waitForFunction(() =>
    [...document.querySelectorAll(".line")].every((line) => !line.textContent?.includes("has not confirmed")),
  );
  await page.select("#targetSelect", "2|Cara");
  await names("Cara");
});

test("why the host could not be named is told where the boost is", async () => {
  await page.click('[data-boost-scope="local"]');
  await openPage(page, "Unlocks & Capacity");
  game.answerNext("refused", "set_target_player");
  await page.click('[data-action="max_sdu"]');
  await answered(page, "The practice game was told to refuse this.");
  assert.ok(!game.requests.some(({ body }) => body.action === "max_sdu"));
  await names("Cara");
  await sleep(STATUS_LAG_MS);
  stoppedAt = Date.now();
  game.answerNext("queued", "set_target_player");
  await page.click('[data-action="max_sdu"]');
  await answered(page, "The game is paused or busy. It will do this as soon as it goes on.");
  stoppedAt = 0;
  await until("it has done so", () => game.requests.some(({ body }) => body.action === "max_sdu"));
  await names("Cara");
});

test("no button moves while a slow game names another player, and when it refuses", async () => {
  const pages = [
    ["Currency & Vault Keys", "boost-scope", "player:1|Bob", '[data-action="max_currency"]'],
    ["Player Teleport", "move-teleport", "1|Bob", "[data-movement-action]"],
  ] as const;
  for (const [label, panel, player, button] of pages) {
    await openPage(page, label);
    const place = () => page.$eval(button, (button) => button.getBoundingClientRect().y);
    const before = await place();
    const held = game.holdNext("set_target_player");
    const takeBack = game.answerEvery("refused", "set_target_player");
    await page.select(`[data-zorv-panel="${panel}"] [data-target-picker] select`, player);
    await says(page, `[data-zorv-panel="${panel}"] .answer`, "Setting target Bob...");
    assert.equal(await place(), before);
    (await held)();
    await says(page, `[data-zorv-panel="${panel}"] .answer`, "The practice game was told to refuse this.");
    assert.equal(await place(), before);
    takeBack();
    await page.select("#targetSelect", "2|Cara");
    await names("Cara");
  }
});

test("Kick Player throws out whom its user has seen, once, however often he clicks", async () => {
  await openPage(page, "Players & Targets");
  await page.focus("#targetSelect");
  await page.select("#targetSelect", "1|Bob");
  await names("Bob");
  const goOn = await holdClock(page);
  game.state.selected_player = "Cara";
  // Also while it still has the focus from the last choice.
  await until("the list has Cara", async () => {
    await readStatus(page);
    return (await page.$eval("select#targetSelect", ({ value }) => value)) === "2|Cara";
  });
  const sent = await sentDuring(async () => {
    await page.click("#kickTargetBtn");
    await answered(page, "Cara has just been named. Nothing was sent");
    await goOn();
    await page.select("#targetSelect", "2|Cara");
    await page.click("#kickTargetBtn", { count: 5 });
    await answered(page, "Cara was kicked.");
    await saysNoMore(page, "body", "Sending...");
  });
  // The last that he reads is no refusal.
  assert.ok(await page.$(".answer.ok > [data-of='Kick Player']"));
  assert.equal(sent.filter((action) => action === "kick_player").length, 1);
  assert.equal(game.state.players.length, 2);
  game.state.players.push({ index: 2, name: "Cara" });
  await readStatus(page);
});

/** Something happens between the click and the command's turn. */
async function kickAfter(change: () => unknown): Promise<void> {
  await page.$eval('[data-boost-scope="local"]', (button) => (button as HTMLElement).click());
  const held = game.holdNext("max_sdu");
  await page.$eval('[data-action="max_sdu"]', (button) => (button as HTMLElement).click());
  const goOn = await held;
  await page.click("#kickTargetBtn");
  await change();
  goOn();
  await saysNoMore(page, "body", "Sending...");
}

test("nobody takes the place of a player who has the same name, or none", async () => {
  const { players } = game.state;
  const join = async (...names: string[]) => {
    game.state.players = names.map((name, index) => ({ index, name }));
    await readStatus(page);
  };
  await join("Alice", "Bob", "");
  await page.select("#targetSelect", "2");
  await says(page, "[data-named-player].ok", "Named player: Unknown player");
  await kickAfter(async () => {
    await join("Alice", "Bob");
    await join("Alice", "Bob", "Eve");
  });
  await answered(page, "Not sent: the player has left the party.");
  assert.equal(game.state.players.length, 3);

  await join("Alice", "Bob", "", "Dan");
  await page.select("#targetSelect", "2");
  await says(page, "[data-named-player].ok", "Named player: Unknown player");
  // Dan has moved up as well, and is known.
  await join("Alice", "", "Dan");
  await says(page, "[data-named-player]", "Named player: none");

  await join("Alice", "Bob", "Bob");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob (1)");
  // The other one has moved up, and the game names him.
  await join("Alice", "Bob");
  await says(page, "[data-named-player]", "Named player: none");
  await names("Alice");

  await join("Alice", "Bob", "Bob");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob (1)");
  // No status tells of it before.
  await kickAfter(() => {
    game.state.players = game.state.players.slice(0, 2);
  });
  assert.equal(game.state.players.length, 2);
  game.state.players = players;
  await readStatus(page);
});

test("a newcomer whose name has not arrived yet is not the player who left him his place", async () => {
  const { players } = game.state;
  const leave = () => {
    game.state.players = players.map(({ index, name }) => ({ index, name: index === 2 ? "" : name }));
    // This game names a place.
    game.state.selected_player = "";
  };
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player].ok", "Named player: Cara");
  await kickAfter(leave);
  assert.equal(game.state.players.length, 3);

  game.state.players = players;
  await readStatus(page);
  await page.select("#targetSelect", "2|Cara");
  await names("Cara");
  await openPage(page, "Levels, XP & Skills");
  // No status tells of it before the click.
  const held = [game.holdNext("/status"), game.holdNext("/status")];
  leave();
  await page.click('[data-action="max_all"]');
  for (const status of held) void status.then((goOn) => goOn());
  await answered(page, "Not sent: the player has left the party.");

  // He is himself where his name comes between the click and his turn.
  leave();
  await readStatus(page);
  await choose("boost-scope", "scope:nonhost");
  game.state.players = players.map(({ index, name }) => ({ index, name: index === 2 ? "Eve" : name }));
  await page.click('[data-action="max_player_level"]');
  await answered(page, "Done for Bob, ");
  assert.equal(game.state.characters.get("Eve")?.level, 70);
  game.state.players = players;
  await readStatus(page);
});

test("a backpack is emptied only once its items are known, and they can be given back", async () => {
  await openPage(page, "Party & Chaos");
  await choose("dev-target", "scope:all");
  // Whoever is named is meant, and nobody else.
  await page.select("#targetSelect", "2|Cara");
  await says(page, "#devTargetSummary", "Party action target: Named player | Cara");
  await choose("dev-target", "scope:all");
  // That is for what the party suffers. Boosts are for those who were chosen for them.
  const gifts = await sentDuring(async () => {
    await page.$eval("#shinyDeliverBtn", (button) => (button as HTMLElement).click());
    await until("somebody has his shinies", () =>
      game.requests.some(({ body }) => String(body.action).startsWith("shiny_")),
    );
  });
  assert.ok(!gifts.includes("shiny_all"));
  // An older mod would still tell it in two parts.
  for (const part of ["read_inventory", "read_backpack_serials"]) game.answerNext("refused", part);
  // It can be undone, so nothing asks him: not even a double click may leave the game with nothing to give back.
  await page.click('[data-action="chaos_empty_backpack"]', { count: 2 });
  await answer("chaos_empty_backpack finished for All players: 2 ok, 1 failed.");
  await answer("Me: FAILED — The backpack could not be read first");
  const { backpacks, deleted_items } = game.state;
  assert.deepEqual(
    ["Alice", "Bob", "Cara"].map((name) => backpacks.get(name)),
    [undefined, [], []],
  );
  const items = backpackFor("Bob", 24);
  assert.deepEqual(deleted_items.get("Bob"), items);
  const emptied = () => game.requests.filter(({ body }) => body.action === "chaos_empty_backpack").length;
  assert.equal(emptied(), 2);

  // Nobody wants to be asked for the password once more for each player.
  game.answerNext("password", "chaos_drop_backpack_targeted");
  await page.click('[data-action="chaos_drop_backpack_targeted"]');
  await says(page, "#confirmText", "Drop the whole backpack of Me, Bob, Cara?");
  await page.click("#confirmDialog .primary");
  await page.waitForSelector("#backpackPasswordDialog");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled. Done for nobody.");

  await choose("dev-target", "player:1|Bob");
  await says(page, "#devTargetSummary", "Party action target: Named player | Bob");
  await page.click('[data-action="chaos_undo_empty_backpack"]');
  await says(page, "#deletedBackpackStatus", "24 item(s) from 1 player(s) — Cara (24).");
  // Beside the answer: who still lacks his items is not to be forgotten.
  await page.waitForSelector("#deletedBackpackStatus", { visible: true });
  assert.deepEqual(game.state.backpacks.get("Bob"), items);
  // What the page shows of his backpack is from now as well.
  await says(page, "#invBackpackCount", "24 shown / 24 backpack");

  await page.click('[data-action="chaos_drop_backpack_targeted"]');
  await says(page, "#confirmText", "Drop the whole backpack of Bob?");
  // In the game somebody else is named meanwhile.
  game.state.selected_player = "Cara";
  await readStatus(page);
  await says(page, "#devTargetSummary", "Party action target: Named player | Cara");
  await page.click("#confirmDialog .primary");
  await answered(page, "Not sent: the party has changed meanwhile.");

  // While Bob's items are read, Cara is named for the next click, who changes her slot before the game hears of it.
  await choose("dev-target", "player:1|Bob");
  await says(page, "#devTargetSummary", "Party action target: Named player | Bob");
  const reading = game.holdNext("read_inventory");
  await page.click('[data-action="chaos_empty_backpack"]');
  const goOn = await reading;
  await choose("dev-target", "player:2|Cara");
  const { players } = game.state;
  game.state.players = ["Alice", "Cara", "Bob"].map((name, index) => ({ index, name }));
  await readStatus(page);
  goOn();
  await answered(page, "Deleted 24 item(s). (Bob)");
  assert.deepEqual(game.state.deleted_items.get("Bob"), items);
  game.state.deleted_items.delete("Bob");
  await names("Cara");
  const naming = game.requests.findLast(({ body }) => body.action === "set_target_player");
  assert.deepEqual(naming?.body.payload, { target_player: "1|Cara" });
  game.state.players = players;
  await readStatus(page);

  // While he types the password, Bob picks something up, and the game's own menu names Cara.
  game.state.backpacks.set("Bob", items);
  await choose("dev-target", "player:1|Bob");
  await says(page, "#devTargetSummary", "Party action target: Named player | Bob");
  game.answerNext("password", "chaos_empty_backpack");
  await page.click('[data-action="chaos_empty_backpack"]');
  await page.waitForSelector("#backpackPasswordDialog");
  const all = [...items, ...backpackFor("Dan", 1)];
  game.state.backpacks.set("Bob", all);
  // Cara was named before him: for a moment, the game's status could tell of her from then.
  await sleep(STATUS_LAG_MS);
  game.state.selected_player = "Cara";
  await readStatus(page);
  await page.type("#backpackPasswordDialog input", "secret");
  await page.keyboard.press("Enter");
  await answered(page, "Deleted 25 item(s).");
  assert.deepEqual(game.state.deleted_items.get("Bob"), all);
});

test("the first player is named for boosts and party actions alike", async () => {
  await openPage(page, "Party & Chaos");
  await page.click("[data-zorv-panel=dev-target] summary");
  await page.click("[data-dev-scope=nonhost]");
  await says(page, "#devTargetSummary", "Party action target: Other players (2 players)");
  await page.click("#devFirstTargetBtn");
  await says(page, "#devTargetSummary", "Party action target: Named player | Me");
  await says(page, "#targetSummary", "Boost scope: Named player | Me");
});

test("Max All does not reach who has taken the named player's place right before the click", async () => {
  const { players } = game.state;
  await openPage(page, "Levels, XP & Skills");
  for (const party of [players, []]) {
    await page.select("#targetSelect", "1|Bob");
    await choose("boost-scope", "player:1|Bob");
    await names("Bob");
    await readStatus(page);
    // A game that loads a map lists nobody.
    game.state.players = party;
    await readStatus(page);
    await page.evaluate(() => {
      const { state } = window as unknown as { state: { selectedTarget: string } };
      window.addEventListener("zorv-targets-changed", function click() {
        if (!state.selectedTarget.includes("Cara")) return;
        window.removeEventListener("zorv-targets-changed", click);
        document.querySelector<HTMLElement>('[data-action="max_all"]')?.click();
      });
    });
    const sent = await sentDuring(async () => {
      Object.assign(game.state, { players, selected_player: "Cara" });
      await says(page, "[data-named-player].ok", "Named player: Cara");
      await answered(page, "Cara has just been named. Nothing was sent");
    });
    assert.ok(!sent.includes("max_all"));
  }
});

test("Max All is one command for all of them", async () => {
  await openPage(page, "Levels, XP & Skills");
  await choose("boost-scope", "scope:nonhost");
  const sent = await sentDuring(async () => {
    await page.click('[data-action="max_all"]');
    await answered(page, "Done for Bob, Cara.");
  });
  assert.deepEqual(sent, ["max_all"]);
  await says(page, "#activityOutput", "max_all finished for Other players: 2 ok, 0 failed.");
  // Meanwhile it could not be pressed. Whoever works with the keys is still there.
  await page.waitForSelector('[data-action="max_all"]:focus');
  assert.deepEqual(game.requests.findLast(({ body }) => body.action === "max_all")?.body, {
    action: "max_all",
    payload: { party_indices: [1, 2] },
    timeout: 85,
  });

  const { players } = game.state;
  const held = game.holdNext("max_all");
  await page.click('[data-action="max_all"]');
  const goOn = await held;
  game.state.players = players.slice(0, 1);
  goOn();
  await answered(page, "Done for nobody.");
  game.state.players = players;
  await readStatus(page);
});

test("nobody is said to have left the party when the game was closed", async () => {
  await openPage(page, "Currency & Vault Keys");
  await choose("boost-scope", "scope:all");
  const held = game.holdNext("max_eridium");
  await page.click('[data-action="max_eridium"]');
  await held;
  await game.stop();
  await answer("max_eridium finished for All players: 0 ok, 3 failed.");
  await answered(page, "Bob: The game is not connected.");
  assert.doesNotMatch((await page.$eval("#boostOutput", (output) => output.textContent)) ?? "", /has left/);
  await says(page, "#playerReadbackName", "Live player stats");
});
