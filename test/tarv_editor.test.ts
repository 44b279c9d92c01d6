import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { mkdir, open as openFile, readFile, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { after, before, test } from "node:test";
import type { Dialog, ElementHandle, Frame, Page } from "puppeteer-core";
import { CARD_ADDRESS } from "../app/features/item_cards/shared/card_document.ts";
import { decryptSave, encryptSave } from "../app/features/save_files/host/index.ts";
import { codeOfText, readHeader } from "../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { writePracticeSaves } from "../practice/saves.ts";
import { inventedItems } from "../practice/services/invented_items.ts";
import { type Application, type Home, newHome, startApplication } from "./application.ts";
import { cancels } from "./cancelled_question.ts";
import { answerFileDialogs } from "./file_dialogs.ts";
import { notOnWindows } from "./not_on_windows.ts";
import {
  answered,
  asksBeforeClosing,
  changeLayout,
  openPage,
  pastWelcome,
  readStatus,
  says,
} from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { until } from "./until.ts";
import { programsWithoutPython } from "./without_python.ts";

let home: Home;
let game: PracticeGame;
let saves: Awaited<ReturnType<typeof writePracticeSaves>>;
let original: Buffer;
let application: Application;
let choose: (path: string) => Promise<void>;
let page: Page;
let editor: Frame;
const inHome = (name: string) => join(home.folder, name);

before(async () => {
  home = await newHome();
  Object.assign(home.env, { PATH: programsWithoutPython() });
  saves = await writePracticeSaves(inHome("Documents"));
  original = await readFile(saves.alice);
  game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", "Bob"] });
  ({ choose } = await answerFileDialogs(home));
  await choose(saves.alice);
  await open();
});
after(() => game.stop());

async function open(): Promise<void> {
  application = await startApplication(home);
  page = application.page;
  await pastWelcome(page);
  await says(page, "#liveSummary", "2 players");
  await openPage(page, "Tarv Editor");
  await enterEditor();
}

async function enterEditor(): Promise<void> {
  const frame = await page.waitForSelector("#editorFrame:not([hidden])");
  editor = (await frame?.contentFrame()) as Frame;
  await editor.waitForSelector("button.primary");
}

/** By its words, or the first of them. */
async function press(words: string, count = 1): Promise<void> {
  const control = await editor.waitForFunction(
    (words) => {
      const all = [...document.querySelectorAll("button:not(:disabled), .long-row")];
      const texts = all.map(({ textContent }) => textContent?.trim() ?? "");
      const exact = texts.indexOf(words);
      return all[exact < 0 ? texts.findIndex((text) => text.startsWith(words)) : exact];
    },
    {},
    words,
  );
  await (control as ElementHandle<Element>).asLocator().click({ count });
}

async function showView(view: "save" | "build"): Promise<void> {
  const button = `[data-editor-view=${view}]`;
  await page.click(button);
  // Only then the editor has drawn it.
  await page.waitForSelector(`${button}[aria-pressed=true]`);
}

async function setLevel(field: string, level: string): Promise<void> {
  // While a file is read or written, nothing can be entered.
  const found = await editor.waitForSelector(`main:not([inert]) ${field}`);
  await found?.asLocator().click({ count: 3 });
  await found?.type(level);
}

/** An item that is written out and not the one before: once it is built, the field has its code. */
async function build(item: string): Promise<void> {
  const field = await editor.waitForSelector(".result input");
  await field?.asLocator().click({ count: 3 });
  await field?.type(item);
  await page.keyboard.press("Tab");
  await editor.waitForFunction(
    () => !document.querySelector<HTMLInputElement>(".result input")?.value.includes("|"),
  );
}

/** Until the item that is built is this one. */
const isBuiltAs = (item: string) =>
  editor.waitForFunction(
    (code) => document.querySelector<HTMLInputElement>("input.code")?.value === code,
    {},
    codeOfText(item),
  );

/** As when the item tools have to wake up first, which the returned function has them do. */
async function holdTools(): Promise<() => Promise<unknown>> {
  await editor.evaluate(() => {
    const { fetch } = window;
    const awake = new Promise((wakeTools) => Object.assign(window, { wakeTools }));
    window.fetch = (...request) => awake.then(() => fetch(...request));
  });
  return () => editor.evaluate("wakeTools()");
}

/** The orders that the game got: whom for, what, and at which level it arrives. */
const given = () =>
  game.requests
    .filter(({ body }) => String(body.action).startsWith("give_serial"))
    .map(({ body }) => {
      const { serial_text, serial_override_level, serial_level } = body.payload as Record<string, string>;
      const level = serial_override_level ? serial_level : readHeader(serial_text ?? "")?.level;
      return { action: body.action, code: serial_text, level };
    });

const editorSays = (text: string) =>
  editor.waitForFunction(
    (text) => {
      // Its script stands in the page as well.
      const parts = [...document.querySelectorAll("nav, main")];
      return parts.some(({ textContent }) => textContent?.includes(text));
    },
    {},
    text,
  );

const saveText = async (save = saves.alice, account = saves.account) =>
  new TextDecoder().decode(decryptSave(await readFile(save), account));

const serialOf = (item: string): string => inventedItems.find(({ name }) => name === item)?.serial ?? "";

/** What the list shows, or as much of it as is selected. */
const namesShown = (items = ".item-list") =>
  editor.$$eval(`${items} strong`, (names) => names.map(({ textContent }) => textContent));

test("a save gets just what the player has changed, and the one before it can be had back", async () => {
  const before = await saveText();
  await press("Open save");
  await editorSays("Nothing changed yet.");
  // The save that is open stays open, and can be saved.
  await writeFile(inHome("no.sav"), "no save");
  await choose(inHome("no.sav"));
  await press("Open another…");
  await editorSays("This build can't open the game's encrypted saves. Saves as text (.yaml) work.");
  await choose(saves.alice);
  await setLevel(".name input", "Zoë");
  await setLevel("input[type=number]", "51");
  await press("Save");
  // The game may have it loaded.
  await press("Cancel");
  await editorSays("2 changes, not saved yet.");
  const hidden = await editor.$eval(".told", ({ scrollHeight, clientHeight }) => scrollHeight - clientHeight);
  assert.equal(hidden, 0, "what is to be done first is read whole");
  assert.equal(await saveText(), before);
  await press("Save");
  await press("Save anyway");
  await editorSays("Saved.");
  // Whoever works with the keys is still there.
  await editor.waitForSelector(".saving > button:last-child:focus");
  const changed = before.replace("level: 50", "level: 51").replace("char_name: Alice", "char_name: 'Zoë'");
  assert.equal(await saveText(), changed);

  await page.click("#editorEarlier summary");
  // Whoever clicks twice wants it back once.
  await page.click("#editorEarlierList button", { count: 2 });
  await (await page.waitForSelector("#confirmDialog .primary"))?.click();
  await answered(page, "It is back.");
  await editor.waitForFunction(
    () => document.querySelector<HTMLInputElement>("input[type=number]")?.value === "50",
  );
  assert.equal(await saveText(), before);
  await page.click("#editorEarlierList button");
  await (await page.waitForSelector("#confirmDialog .primary"))?.click();
  await editor.waitForFunction(
    () => document.querySelector<HTMLInputElement>("input[type=number]")?.value === "51",
  );
  assert.equal(await saveText(), changed);
});

test("whoever has said that he plays another character is asked again once the game writes this one", async () => {
  const saveLevel = async (level: number) => {
    await setLevel("input[type=number]", String(level));
    await press("Save");
  };
  const isSaved = async (level: number) => {
    await editorSays("Saved.");
    assert.match(await saveText(), new RegExp(`level: ${level}`));
  };
  await press("Equipped");
  await saveLevel(52);
  await isSaved(52);
  // He is still at the list in which he was.
  await editor.waitForSelector(".segments .active::-p-text(Equipped)");
  await press("Backpack");
  const played = (await saveText()).replace("level: 52", "level: 53");
  await writeFile(saves.alice, encryptSave(played, saves.account));
  await saveLevel(51);
  // He goes to the main menu first, as he reads. What he loads there may be this one.
  await editor.waitForSelector("dialog ::-p-text(Save while you are playing?)");
  const { players } = game.state;
  game.state.players = [];
  await press("Save anyway");
  await isSaved(51);
  game.state.players = players;
  await saveLevel(52);
  await press("Cancel");

  // Nobody is asked in the game's main menu, and what it has saved on the way there stays.
  game.state.players = [];
  const left = (await saveText()).replace("level: 300", "level: 301");
  await writeFile(saves.alice, encryptSave(left, saves.account));
  await press("Save");
  const both = left.replace("level: 51", "level: 52");
  await until("the save has both", async () => (await saveText()) === both);
  await editorSays("Saved.");

  // The copy has both as well, also where he puts it in the save's own place.
  const later = both.replace("level: 301", "level: 302");
  await writeFile(saves.alice, encryptSave(later, saves.account));
  await setLevel("input[type=number]", "53");
  await page.keyboard.press("Tab");
  await editorSays("1 change, not saved yet.");
  await press("Save as…");
  await editorSays("Saved.");
  const copied = later.replace("level: 52", "level: 53");
  assert.equal(await saveText(), copied);

  // What he has changed and sold meanwhile is not told as saved.
  await press("Jam Jar");
  await setLevel(".selection input[type=number]", "20");
  const [sold = "", other = ""] = ["Jam Jar", "Longtide"].map(serialOf);
  await writeFile(
    saves.alice,
    encryptSave(
      copied.replace(sold, () => other),
      saves.account,
    ),
  );
  await press("Save");
  await editorSays("some items that you had changed are gone.");
  // What lies in its place now is nothing that he has chosen.
  await editorSays("0 selected");
  game.state.players = players;
});

test("the earlier save that is chosen takes the place of the one in sight, also when another was not opened", async () => {
  const open = async (save: string, name: string) => {
    await choose(save);
    await press("Open another…");
    await editor.waitForFunction(
      (name) => document.querySelector<HTMLInputElement>(".name input")?.value === name,
      {},
      name,
    );
  };
  await open(saves.bob, "Bob");
  await setLevel("input[type=number]", "13");
  await press("Save");
  await press("Save anyway");
  await editorSays("Saved.");
  const bob = await readFile(saves.bob);
  await open(saves.alice, "Zoë");
  await setLevel("input[type=number]", "54");
  await choose(saves.bob);
  await press("Open another…");
  await press("Cancel");
  await editorSays("1 change, not saved yet.");

  // The page knows who plays, and what it says of that no longer lies over the saves.
  await readStatus(page);
  await page.click("#statusFound");
  await page.click("#editorEarlier summary");
  const oldest = "#editorEarlierList li:last-child button";
  await cancels(page, oldest, "Your changes in the editor are not saved.");
  await page.click(oldest);
  await says(page, "#confirmText", "1.sav (Zoë)");
  await says(page, "#confirmText", "Go to the game's main menu first.");
  await page.click("#confirmDialog .primary");
  await answered(page, "It is back.");
  await editorSays("Nothing changed yet.");
  assert.deepEqual(await readFile(saves.alice), original);
  assert.deepEqual(await readFile(saves.bob), bob);
});

test("a save that another program has written stays whole, and the player reads what helps", async () => {
  const text = (await readFile(saves.text, "utf8"))
    .replace("backpack:", "backpack: &id001")
    .replace("  lostloot:", "  copy: *id001\n  lostloot:");
  const shared = inHome("shared.yaml");
  await writeFile(shared, text);
  await choose(shared);
  await press("Open another…");
  await editorSays("shared.yaml");
  await press("Jam Jar");
  await press("Take out");
  await press("Save");
  await press("Save anyway");
  await editorSays("Let the game save it first.");
  assert.equal(await readFile(shared, "utf8"), text);
  await press("Undo");
  // A copy is one that the game can load.
  await choose(inHome("copy.sav"));
  await press("Save as…");
  await editorSays("copy.sav");
  assert.equal(await saveText(inHome("copy.sav")), text);

  const [friend, account] = [inHome("friend.sav"), "76561190000000002"];
  const own = await saveText();
  await writeFile(friend, encryptSave(own, account));
  await choose(friend);
  await press("Open another…");
  // As he has copied it.
  await setLevel("input[name=account]", account.replace("119", "119 "));
  await press("Open");
  await setLevel(".level + .level input", "301");
  await press("Save");
  await press("Save anyway");
  await editorSays("Saved.");
  assert.equal(await saveText(friend, account), own.replace("level: 300", "level: 301"));
  await choose(saves.alice);
  await press("Open another…");
  await editorSays("1.sav");
});

test("whoever reloads the editor goes on with what he has not saved", async () => {
  await setLevel("input[type=number]", "52");
  await press("Jam Jar");
  await setLevel(".selection input[type=number]", "20");
  await page.keyboard.press("Tab");
  await editorSays("2 changes, not saved yet.");
  await showView("build");
  await build("501, 0, 1, 50| 2, 7|| {3} {2} {3}|");
  await press("×");
  await isBuiltAs("501, 0, 1, 50| 2, 7|| {2} {3}|");
  await editor.select('[data-part="{3}"] select', "{506:1}");
  await isBuiltAs("501, 0, 1, 50| 2, 7|| {2} {506:1}|");
  const loaded = editor.waitForNavigation();
  await page.click("#reloadEditorBtn");
  await loaded;
  await isBuiltAs("501, 0, 1, 50| 2, 7|| {2} {506:1}|");
  await editorSays("Add a part");
  await showView("save");
  await editorSays("2 changes, not saved yet.");
  await editorSays("Jam Jar");
  await press("Undo");
  await editorSays("Nothing changed yet.");

  // What the file has got is not made once more, also when the editor hangs right afterwards.
  await showView("build");
  await press("Add to the save");
  await editorSays("1 change, not saved yet.");
  await editor.evaluate(() => {
    const { fetch } = window;
    window.fetch = (...request) => {
      if (!String(request[1]?.body).includes("open_save")) return fetch(...request);
      document.body.dataset.reads = "again";
      return new Promise(() => {});
    };
  });
  await press("Save");
  await press("Save anyway");
  await editor.waitForSelector("[data-reads]");
  await page.click("#reloadEditorBtn");
  await editorSays("Open a save");
  await writeFile(saves.alice, original);
  await press("Open the last one");
  await editorSays("Nothing changed yet.");
});

test("what is added while the player chooses a file is in the list afterwards", {
  skip: notOnWindows.pauses,
}, async () => {
  await rm(inHome("chosen"));
  execFileSync("mkfifo", [inHome("chosen")]);
  await press("Jam Jar");
  // What is selected there is no longer in sight.
  await press("Equipped");
  await editorSays("0 selected");
  await press("Save as…");
  const asked = await openFile(inHome("chosen"), "w");
  await showView("build");
  await build("13, 0, 1, 49| 2, 7|| {1} {2}|");
  await press("Add to the save");
  await editorSays("New");
  await page.waitForSelector("[data-editor-view=save][aria-pressed=true]");
  await editor.waitForSelector(".segments .active::-p-text(Backpack)");
  const copy = join(dirname(saves.alice), "9.sav");
  await asked.write(copy);
  await asked.close();
  await editorSays("Saved.");
  assert.equal(await saveText(copy), await saveText());
  await editorSays("1 change, not saved yet.");
  await press("Undo");
  await editorSays("Nothing changed yet.");
  // From here on, he works on the copy.
  await setLevel("input[type=number]", "53");
  await press("Save");
  await press("Save anyway");
  await editorSays("Saved.");
  assert.match(await saveText(copy), /level: 53/);
  assert.deepEqual(await readFile(saves.alice), original);

  // Whoever chooses the save itself, which the game has written meanwhile, is asked as well, and has both.
  await setLevel("input[type=number]", "54");
  await press("Save as…");
  const dialog = await openFile(inHome("chosen"), "w");
  const played = (await saveText(copy)).replace("level: 300", "level: 301");
  await writeFile(copy, encryptSave(played, saves.account));
  await dialog.write(copy);
  await dialog.close();
  await press("Save anyway");
  await editorSays("Saved.");
  assert.equal(await saveText(copy), played.replace("level: 53", "level: 54"));
});

test("the window does not close unasked with changes that are in no file", async () => {
  await setLevel("input[type=number]", "52");
  await page.keyboard.press("Tab");
  await editorSays("1 change, not saved yet.");
  // The frame tells it to the page around it, which would close at once until then.
  await asksBeforeClosing(page);
  const asked = new Promise<Dialog>((resolve) => page.once("dialog", resolve));
  const devtools = await page.createCDPSession();
  void devtools.send("Page.close");
  const question = await asked;
  assert.equal(question.type(), "beforeunload");
  await question.dismiss();

  await page.$eval("#updateInstallBtn", (button) => (button as HTMLElement).click());
  await says(page, "#confirmText", "Your changes in the Tarv Editor are not saved.");
  await page.keyboard.press("Escape");

  // They come back with the editor. Until then, the window would take them along as well.
  for (const _layout of ["classic", "workspace"]) await changeLayout(page);
  await asksBeforeClosing(page);
  await openPage(page, "Tarv Editor");
  await enterEditor();
  await editorSays("1 change, not saved yet.");
  await press("Undo");
  await editorSays("Nothing changed yet.");
  await page.waitForFunction(() => window.dispatchEvent(new Event("beforeunload", { cancelable: true })));
});

test("parts that can't be had are asked for again in a while, and the player reads why they are missing", async () => {
  await editor.evaluate(() => {
    const { fetch } = window;
    const asked: number[] = [];
    Object.assign(window, { asked, answerAgain: () => Object.assign(window, { fetch }) });
    window.fetch = async (...request) => {
      if (!String(request[0]).includes("kind=")) return fetch(...request);
      asked.push(performance.now());
      throw new Error("The process is gone.");
    };
  });
  await press("Jam Jar");
  await editorSays("Its parts can't be shown yet.");
  await editorSays("The editor does not answer.");
  // By now, each look would have been followed by another question.
  const pauses = await editor.evaluate(async () => {
    for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
    const { asked, answerAgain } = window as unknown as { asked: number[]; answerAgain(): void };
    answerAgain();
    return asked.slice(1).map((time, at) => time - (asked[at] ?? 0));
  });
  assert.ok(
    pauses.every((pause) => pause > 1000),
    `asked again after ${pauses} ms`,
  );
  await editorSays("Add a part");
  await press("Jam Jar");
});

test("with the keys, a part is added once it is chosen, not on the way there", async () => {
  await press("Jam Jar");
  const list = await editor.waitForSelector(".parts li:last-child select");
  const parts = () => editor.$$eval(".parts li", ({ length }) => length);
  const before = await parts();
  await list?.focus();
  for (const key of ["ArrowDown", "ArrowDown"] as const) await page.keyboard.press(key);
  assert.equal(await parts(), before);
  await editorSays("Nothing changed yet.");
  for (const key of ["Enter", "ArrowDown", "Escape"] as const) await page.keyboard.press(key);
  // The browser has chosen by then: the part comes, so that there is something to undo, and goes again.
  await editor.waitForFunction(
    (before) =>
      document.querySelector(".told + button:enabled") &&
      document.querySelectorAll(".parts li").length === before,
    {},
    before,
  );
  await press("Jam Jar");
});

test("with the keys, whoever passes other kinds of items keeps the one that he builds, and has it back after a new one", async () => {
  await showView("build");
  await build("13, 0, 1, 49| 2, 8|| {1} {2}|");
  await editorSays("Add a part");
  const codeNow = () => editor.$eval("input.code", ({ value }) => value);
  const code = await codeNow();
  await editor.focus(".building select");
  for (const key of ["ArrowDown", "ArrowUp"] as const) await page.keyboard.press(key);
  assert.equal(await codeNow(), code);
  for (const key of ["Enter", "ArrowDown", "Enter"] as const) await page.keyboard.press(key);
  await editorSays("New item begun.");
  assert.notEqual(await codeNow(), code);
  assert.equal(readHeader(await codeNow())?.level, 49);
  await press("Undo");
  await editor.waitForFunction(
    (code) => document.querySelector<HTMLInputElement>("input.code")?.value === code,
    {},
    code,
  );
  await showView("save");
});

test("a double click takes an item out once, and takes back that alone", async () => {
  await setLevel("input[type=number]", "52");
  await press("Jam Jar");
  await press("Take out", 2);
  await editorSays("1 item(s) taken out.");
  const undo = await editor.waitForSelector(".selection .line button");
  await undo?.click({ count: 2 });
  await editorSays("1 change, not saved yet.");
  // What he has just typed is taken back as well.
  await setLevel("input[type=number]", "60");
  await press("Undo");
  await editor.waitForFunction(
    () => document.querySelector<HTMLInputElement>("input[type=number]")?.value === "52",
  );
  await press("Undo");
  await editorSays("Nothing changed yet.");
});

test("a level that the player types while the last one is on its way into the item stays as he types it", async () => {
  const isAt = (level: string) => editor.waitForSelector(`.item [aria-pressed=true] b::-p-text(${level})`);
  const level = ".selection input[type=number]";
  const selectAll = async () => {
    await page.keyboard.down("Control");
    await page.keyboard.press("a");
    await page.keyboard.up("Control");
  };
  await setLevel(level, "20\n");
  await selectAll();
  await page.keyboard.type("4");
  await isAt("20");
  await page.keyboard.type("5\n");
  await isAt("45");
  // He may mean the one that it still has.
  await setLevel(level, "20\n");
  await selectAll();
  await page.keyboard.type("45\n");
  await press("Copy Serial");
  await editorSays("Codes copied.");
  await isAt("45");
  // Also when the last one comes in before he has pressed Enter.
  await setLevel(level, "20\n");
  await selectAll();
  await page.keyboard.type("45");
  await isAt("20");
  await page.keyboard.press("Enter");
  await isAt("45");
  // Beyond the highest one, the second changes nothing.
  for (const beyond of ["98\n", "99\n"]) await setLevel(level, beyond);
  await press("Undo");
  // However fast he clicks, each one counts.
  for (const count of [2, 2, 2]) await press("Undo", count);
  await editorSays("Nothing changed yet.");
});

test("what is done with several items is done with each of them, and with no other", async () => {
  const search = await editor.waitForSelector("input[type=search]");
  await search?.focus();
  // Whoever types fast is ahead of the list.
  await page.keyboard.sendCharacter("common ");
  await editor.waitForFunction(
    () => !document.querySelector(".item-list")?.textContent?.includes("Thornwick"),
  );
  await page.keyboard.sendCharacter("torgue");
  await press("Select All");
  const names = await namesShown();
  const count = 2;
  assert.equal(names.length, count);
  // The others are in sight again, and stay as they are.
  await search?.click({ count: 3 });
  await page.keyboard.press("Backspace");
  await editorSays("Thornwick");
  // Nothing is higher than the game has it.
  await setLevel(".selection input[type=number]", "99");
  await page.keyboard.press("Tab");
  await editorSays(`${count} changes, not saved yet.`);
  assert.deepEqual(await namesShown(".item-list [aria-pressed=true]"), names);
  await press("Copy Serial");
  await editorSays("Codes copied.");
  await press("Add items…");
  await editor.waitForSelector("textarea:focus");
  await page.keyboard.down("Control");
  await page.keyboard.press("v");
  await page.keyboard.up("Control");
  await press("Add");
  await editorSays(`${2 * count} changes, not saved yet.`);
  assert.deepEqual(await namesShown(".item-list [aria-pressed=true]"), names);
  await press("Take out");
  await editorSays(`${count} item(s) taken out.`);
  await editorSays(`${count} changes, not saved yet.`);
  await press("Undo");
  await press("Undo");
  await press("Undo");
  await editorSays("Nothing changed yet.");
});

test("whoever takes out one part after another loses those that he means", async () => {
  await press("Bolted Weighty Thornwick");
  await editor.waitForSelector('[data-part="{5}"]');
  const parts = () =>
    editor.$$eval("[data-part]", (all) => all.map((part) => part.getAttribute("data-part")));
  const [first, second, third, fourth, ...others] = await parts();
  await editor.evaluate(
    async (...unwanted) => {
      for (const part of unwanted) {
        document.querySelector<HTMLElement>(`[data-part="${part}"] > button`)?.click();
        for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
      }
    },
    second,
    fourth,
  );
  const shows = (count: number) =>
    editor.waitForFunction(
      (wanted) => document.querySelectorAll("[data-part]").length === wanted,
      {},
      others.length + count,
    );
  await shows(2);
  assert.deepEqual(await parts(), [first, third, ...others]);
  await press("Undo");
  await shows(3);
  await press("Undo");
  await shows(4);
  await editorSays("Nothing changed yet.");
  await press("Bolted Weighty Thornwick");
});

test("an item goes from the editor to the saved ones, to the party and into a submission", async () => {
  await press("Bolted Weighty Thornwick");
  await page.waitForSelector("#editorCardHost img");
  // Whoever clicks again wants it once.
  await page.click("#editorSaveItemBtn", { count: 2 });
  await answered(page, "Bolted Weighty Thornwick");
  await answered(page, "Already among your saved items.");
  // The page tells it over the editor, and covers no button there.
  await (await editor.waitForSelector(".parts button"))?.click();
  await editorSays("1 change, not saved yet.");
  // It is told of no other item.
  await page.waitForFunction(() => !document.querySelector("#editorCard .answer")?.textContent);
  await press("Undo");
  await editorSays("Nothing changed yet.");
  const { bookmarks } = JSON.parse(await readFile(join(home.profile, "serial_bookmarks.json"), "utf8"));
  assert.deepEqual(
    bookmarks.map(({ name }: { name: string }) => name),
    ["Bolted Weighty Thornwick"],
  );

  // What is typed counts, and others get nothing unasked.
  await setLevel(".selection input[type=number]", "20");
  const speakAgain = game.answerEvery("broken", "/status");
  await press("Send");
  await editorSays("The game has not answered yet. The items may be on their way");
  speakAgain();
  await editorSays("The item has arrived: Me.");
  // By its words, as he does.
  await editor.focus(".selection select");
  await page.keyboard.press("E");
  await editorSays("A copy goes to me, Bob");
  await press("Send");
  const question = await editor.waitForSelector("dialog");
  assert.match(
    (await question?.evaluate(({ textContent }) => textContent)) ?? "",
    /to all players\?\s*Me, Bob/,
  );
  const [own, ...others] = given();
  assert.deepEqual([own?.action, own?.level, others], ["give_serial_local", 20, []]);
  await press("Send items");
  await editorSays("The item has arrived: Me, Bob.");
  assert.deepEqual(given().at(-1), { ...own, action: "give_serial_all" });

  // Who is chosen after the click gets the next item.
  await editor.$eval(".selection select", (list) => {
    const buttons = [...document.querySelectorAll<HTMLElement>(".selection button")];
    buttons.find(({ textContent }) => textContent === "Send")?.click();
    (list as HTMLSelectElement).value = "local";
    list.dispatchEvent(new Event("change"));
  });
  await editor.waitForSelector("dialog ::-p-text(to all players?)");
  await press("Cancel");

  const comesIntoSubmission = async (code = "") => {
    await openPage(page, "Item Catalog");
    await page.click("#bl4SubmitQebBtn");
    await page.click("#qebSubmitUseEditorBtn");
    await page.waitForFunction(
      (code) => document.querySelector<HTMLTextAreaElement>("#qebSubmitBase85")?.value === code,
      {},
      code,
    );
    await says(page, "#qebSubmitPayloadPreview", "deserialized: ");
    await page.click("#qebSubmitCloseBtn");
    await openPage(page, "Tarv Editor");
  };
  await comesIntoSubmission(own?.code);
  assert.equal(given().length, 2, "nobody gets what was cancelled");
  // Two are sent as well as one.
  await page.keyboard.down("Control");
  await press("Jam Jar");
  await page.keyboard.up("Control");
  await page.waitForSelector("#editorCardChoice:not([hidden])");
  await press("Send");
  await until("both are sent", () => given()[2]?.code === `${own?.code}\n${serialOf("Jam Jar")}`);
  await press("Undo");
  await editorSays("Nothing changed yet.");

  // A code that nothing can read is passed over.
  const text = await readFile(saves.text, "utf8");
  await writeFile(inHome("broken.yaml"), text.replace(serialOf("Larkwhistle"), "@Ubroken"));
  await press("Open another…");
  await choose(inHome("broken.yaml"));
  await editorSays("broken.yaml");
  await press("Select All");
  await comesIntoSubmission(serialOf("Fencepost"));
  await press("Open another…");
  await choose(saves.alice);
  await editorSays("1.sav");
});

test("whatever is pressed while a level is on its way into an item is meant with this item at this level", async () => {
  const wakeTools = await holdTools();
  await press("Jam Jar");
  await setLevel(".selection input[type=number]", "21");
  await page.click("#editorSaveItemBtn");
  await press("Take out");
  await press("Longtide");
  await wakeTools();
  await editorSays("1 item(s) taken out.");
  assert.deepEqual(await namesShown(".item-list [aria-pressed=true]"), ["Longtide"]);
  await answered(page, "Added:");
  const { bookmarks } = JSON.parse(await readFile(join(home.profile, "serial_bookmarks.json"), "utf8"));
  const { name, serial } = bookmarks.at(-1);
  assert.deepEqual([name, readHeader(serial)?.level], ["Jam Jar", 21]);
  await press("Undo");
  await press("Undo");
  await editorSays("Nothing changed yet.");
});

test("whatever is pressed while pasted items are on their way into the save is meant with them", async () => {
  const wakeTools = await holdTools();
  await press("Add items…");
  await (await editor.waitForSelector("textarea"))?.type(serialOf("Longtide"));
  await press("Add");
  await press("Save");
  // The page rests from here on, and says why.
  await editorSays("Saving…");
  await wakeTools();
  await editor.waitForSelector("dialog ::-p-text(Save while you are playing?)");
  await press("Cancel");
  await editorSays("1 change, not saved yet.");
  await press("Undo");
  await editorSays("Nothing changed yet.");
});

test("while the game loads a map, others get nothing unasked, and whoever saves is asked first", {
  skip: notOnWindows.processes,
}, async () => {
  const running = join(home.env.ZORV_PROCESSES, "4711");
  await mkdir(running);
  await writeFile(join(running, "cmdline"), "Borderlands4.exe\0");
  await press("Jam Jar");
  await editor.waitForSelector(".selection select");
  await editor.select(".selection select", "all");
  await editorSays("A copy goes to me, Bob");
  const before = given().length;
  const speak = game.answerEvery("broken", "/status");
  await press("Send");
  await editorSays("The game has not answered. Try again.");
  assert.equal(given().length, before);

  // From the main menu, it loads the player's character.
  speak();
  const { players } = game.state;
  game.state.players = [];
  await readStatus(page);
  await page.click("#statusFound");
  await press("Send");
  await press("Cancel");
  const speakAgain = game.answerEvery("broken", "/status");
  await setLevel(".selection input[type=number]", "22");
  await press("Save");
  await editor.waitForSelector("dialog ::-p-text(Save while you are playing?)");
  await press("Cancel");
  await cancels(page, "#editorEarlierList button", "Go to the game's main menu first.");
  // Once it is closed, there is nobody to ask about.
  await rm(running, { recursive: true });
  await press("Send");
  // Above the button, it has stood since the main menu.
  await editor.waitForSelector(".line.bad ::-p-text(The game is not running.)");
  await press("Undo");
  await editorSays("Nothing changed yet.");
  speakAgain();
  game.state.players = players;
  await editor.select(".selection select", "local");
});

test("the card comes once the game has time for it, but not after the player has put it away", async () => {
  const { card_export, players } = game.state;
  const asked = (action: string) => game.requests.filter(({ body }) => body.action === action).length;
  card_export.refusal = "The game is busy.";
  await showView("build");
  await build("3, 0, 1, 50| 2, 4710|| {1} {2} {3}|");
  await says(page, "#editorCardHost", "The game is busy.");
  card_export.refusal = "";
  await page.waitForSelector("#editorCardHost img");

  card_export.refusal = "The game is busy.";
  await build("3, 0, 1, 50| 2, 4711|| {1} {2} {3}|");
  await says(page, "#editorCardHost", "The game is busy.");
  await page.click("#editorCardLive");
  await says(page, "#editorCardStatus", "Preview paused.");
  await build("3, 0, 1, 50| 2, 4712|| {1} {2} {3}|");

  card_export.refusal = "";
  const [looks, cards] = [asked("native_card_preview_status"), asked("native_card_preview")];
  game.state.players = players.slice(0, 1);
  await until("the page to look for missing cards", () => asked("native_card_preview_status") > looks);
  await page.click("#editorCardRefreshBtn");
  await page.waitForSelector("#editorCardHost img");
  assert.equal(asked("native_card_preview"), cards + 1);
  game.state.players = players;
  await page.click("#editorCardLive");
});

test("the finder is called from the editor as well, but for its fields", async () => {
  await showView("build");
  await (await editor.waitForSelector(".building button:enabled"))?.focus();
  await page.keyboard.down("Control");
  await page.keyboard.press("k");
  await page.keyboard.up("Control");
  await page.waitForFunction(() => document.activeElement?.id === "appFinderInput");
  await showView("save");
});

test("a pasted item is there at once, before the player leaves the field, and one that is cut off can be completed", async () => {
  await showView("build");
  const field = await editor.waitForSelector(".result input");
  const paste = async (text: string) => {
    await field?.asLocator().click({ count: 3 });
    await field?.type(text);
    await page.keyboard.down("Control");
    for (const key of ["a", "x", "v"] as const) await page.keyboard.press(key);
    await page.keyboard.up("Control");
  };
  const isBuilt = (level: number) =>
    editor.waitForFunction(
      (level) =>
        document.querySelector<HTMLInputElement>(".building input[type=number]")?.valueAsNumber === level,
      {},
      level,
    );
  await paste("\u200b`13, 0, 1, 48| 2, 7|| {1} {2}|`");
  await isBuilt(48);
  await setLevel(".building input[type=number]", "46");
  await page.keyboard.press("Tab");
  await isBuiltAs("13, 0, 1, 46| 2, 7|| {1} {2}|");

  const code = codeOfText("13, 0, 1, 47| 2, 7|| {1} {2}|");
  await paste(code.slice(0, -4));
  await editorSays("This item code ends too early");
  await page.keyboard.type(code.slice(-4));
  await page.keyboard.press("Tab");
  await isBuilt(47);

  // The same item once more: by then, the field has not changed.
  await paste(code.slice(0, -4));
  await editorSays("This item code ends too early");
  await page.keyboard.type(code.slice(-4));
  await editor.waitForFunction(() => !document.querySelector(".result .line")?.textContent?.trim());

  // Whoever enters a level before the item is there means this one.
  const wakeTools = await holdTools();
  await paste("13, 0, 1, 45| 2, 7|| {1} {2}|");
  await setLevel(".building input[type=number]", "44");
  await page.keyboard.press("Tab");
  await wakeTools();
  await isBuiltAs("13, 0, 1, 44| 2, 7|| {1} {2}|");
  await showView("save");
});

test("an item is sent as it was at the click, whatever the player makes of it while it is on its way", async () => {
  await showView("build");
  await build("13, 0, 1, 43| 2, 7|| {1} {2}|");
  const wakeTools = await holdTools();
  await setLevel(".building input[type=number]", "42");
  await press("Send");
  await press("×");
  await wakeTools();
  await isBuiltAs("13, 0, 1, 42| 2, 7|| {2}|");
  await editorSays("The item has arrived: Me.");
  assert.equal(given().at(-1)?.code, codeOfText("13, 0, 1, 42| 2, 7|| {1} {2}|"));
  await showView("save");
});

test("the editor speaks the language of the application, and its texts are as large", async () => {
  const setScale = (scale: string) =>
    page.$eval("html", ({ style }, scale) => style.setProperty("--zorv-text-scale", scale), scale);
  await setScale("1.2");
  await editor.waitForFunction(
    () => document.documentElement.style.getPropertyValue("--zorv-text-scale") === "1.2",
  );
  await setScale("");
  const choose = (language: string) =>
    page.$eval(
      "[data-language-selector]",
      (select, language) => {
        (select as HTMLSelectElement).value = language;
        select.dispatchEvent(new Event("change"));
      },
      language,
    );
  await choose("de");
  await editorSays("Gegenstände hinzufügen …");
  // Its longer words take no room from the item's parts.
  await press("Bolted Weighty Thornwick");
  await page.waitForSelector("#editorCardHost img");
  await press("×");
  await editorSays("1 Änderung");
  await press("Rückgängig");
  await choose("en");
  await editorSays("Add items…");
});

test("a page that comes into the editor's frame gets none of its rights", async () => {
  await page.$eval(
    "#editorFrame",
    (frame, address) => {
      (frame as HTMLIFrameElement).src = address;
    },
    CARD_ADDRESS,
  );
  const foreign = await page.waitForFrame((frame) => frame.url() === CARD_ADDRESS);
  await foreign.evaluate(
    () =>
      new Promise((answered) => {
        addEventListener("message", ({ data }) => data.type === "zorv-ui-language" && answered(true));
        parent.postMessage({ zorvEditorRequest: "savePrefs", id: 1, payload: { steamId: "foreign" } }, "*");
        // Whoever answers this has read the other one.
        parent.postMessage({ type: "zorv-ui-language-ready" }, "*");
      }),
  );
  const { data } = await page.evaluate(() => zorv.loadTarvEditorPrefs());
  assert.equal(data.steamId, saves.account);
  await page.click("#reloadEditorBtn");
  await editorSays("Open a save");
});

test("whatever comes into the editor reaches no file that the player has not chosen", async () => {
  const other = inHome("other.yaml");
  await writeFile(other, "the player's own");
  const asked = (name: string, payload: object) =>
    editor.evaluate(
      (name, payload) =>
        new Promise<string>((answered) => {
          const id = `${name} by a save`;
          addEventListener("message", ({ data }) => data.zorvEditorReply === id && answered(data.message));
          parent.postMessage({ zorvEditorRequest: name, id, payload }, "*");
        }),
      name,
      payload,
    );
  const base64 = btoa("more");
  const remember = (lastSaveFile: string) =>
    page.evaluate(
      (path) => zorv.saveTarvEditorPrefs({ lastSaveFile: path, lastSaveFolder: "" }),
      lastSaveFile,
    );
  // Where the save lies that was opened last, the editor has heard with it.
  await mkdir(inHome("brought"));
  await writeFile(inHome("brought/1.yaml"), "state:\n");
  await remember(inHome("brought/1.yaml"));
  await asked("reopenFile", {});
  const told = await page.evaluate(async () => (await zorv.loadTarvEditorPrefs()).data);
  const cases: [name: string, payload: object, message: RegExp][] = [
    ["savePrefs", { ...told, lastExportFolder: home.folder }, /^$/],
    ["savePrefs", { lastSaveFile: other }, /Open this file in the editor first/],
    ["savePrefs", { sdk_mods_path: inHome("sdk_mods") }, /Open this file in the editor first/],
    ["saveFile", { overwrite: true, overwritePath: inHome("new.sav"), base64 }, /Open this file/],
  ];
  for (const [name, payload, message] of cases) assert.match(await asked(name, payload), message);
  const { data } = await page.evaluate(() => zorv.loadTarvEditorPrefs());
  const { lastSaveFile, lastExportFolder, sdkModsPath } = data;
  assert.deepEqual([lastSaveFile, lastExportFolder, sdkModsPath], [told.lastSaveFile, home.folder, ""]);
  await remember(saves.alice);
  await assert.rejects(readFile(inHome("new.sav")), { code: "ENOENT" });
});

test("the bank gets all items that are pasted, and so do the saved items", async () => {
  const profile = join(dirname(saves.alice), "profile.sav");
  const codes = Array.from({ length: 131 }, (_, at) => codeOfText(`13, 0, 1, 50| 2, ${at + 1}|| {1} {2}|`));
  const [first, ...added] = codes;
  const text = `shared:\n  bank:\n    slot_0:\n      serial: '${first}'\n`;
  await writeFile(profile, encryptSave(text, saves.account));
  await press("Open profile with the bank…");
  await choose(profile);
  await press("Add items…");
  const field = await editor.waitForSelector("textarea");
  await field?.evaluate((field, text) => {
    field.value = text;
  }, added.join("\n"));
  await press("Add");
  await editorSays("130 changes, not saved yet.");
  await page.locator("#editorSaveItemBtn:enabled").click();
  await answered(page, "Added: ×130");
  await press("Save");
  await press("Save anyway");
  await editorSays("Saved.");
  const saved = await saveText(profile);
  assert.deepEqual(
    [...saved.matchAll(/'(.+)'/g)].map(([, code]) => code),
    codes,
  );
  await page.click("#reloadEditorBtn");
  await editorSays("Open a save");
});

/** The process of the item tools, once it answers: on a busy machine, another one may just be taking its place. */
async function itemTools(): Promise<number> {
  await page.evaluate(() => zorv.serialToolsConvert(""));
  return until("one alone is left", async () => {
    const [running, ...others] = await processesOf(home, "worker_loop");
    return others.length ? undefined : running;
  });
}

test("an editor that hangs is told of, and what was asked of it is done once it goes on", {
  skip: notOnWindows.pauses,
}, async () => {
  const python = await itemTools();
  process.kill(python, "SIGSTOP");
  await press("Open the last one");
  await editorSays("The editor has not answered yet.");
  process.kill(python, "SIGCONT");
  await editorSays("Backpack");
});

test("what hangs for good is replaced, and keeps no other save from being opened", {
  skip: notOnWindows.pauses,
}, async () => {
  const python = await itemTools();
  process.kill(python, "SIGSTOP");
  await press("Jam Jar");
  await setLevel(".selection input[type=number]", "20");
  await press("Open another…");
  await choose(saves.bob);
  await press("Leave without saving");
  await editorSays("2.sav");
  const other = await until("the one that hung has gone", async () => {
    const [running = 0, ...more] = await processesOf(home, "worker_loop");
    return running !== python && !more.length ? running : 0;
  });
  process.kill(other, "SIGSTOP");
  await application.close();
  await until(
    "nothing outlives the application",
    async () => !(await processesOf(home, "worker_loop")).length,
  );
});
