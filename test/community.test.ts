import assert from "node:assert/strict";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { codeOfText } from "../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { type PracticeLibrary, startCommunityLibrary } from "../practice/services/community_library.ts";
import { sharedFolders } from "../practice/services/shared_folders.ts";
import { type Home, newHome, startApplication } from "./application.ts";
import { cancels } from "./cancelled_question.ts";
import { answered, noteCopied, openPage, pastWelcome, says } from "./page_steps.ts";

const TITLE = "Raid <b>night</b>";
const ITEMS = [
  ["Raid", "Opener"],
  ["Raid / Long Guns", "<i>Patience</i>"],
  ["Raid / Long Guns / Spare", "Patience"],
  ["Elsewhere", "Not shared"],
].map(([group, name], at) => ({
  id: `bm_${at}`,
  group,
  name,
  serial: codeOfText(`13, 0, 1, 50| 2, ${at}|| {1} {2} {3} {4} {5}|`),
}));

let home: Home;
let file: string;
let library: PracticeLibrary;
let game: PracticeGame;
let page: Page;
/** As the page has copied it for a friend. */
let link: string;

before(async () => {
  home = await newHome();
  file = join(home.profile, "serial_bookmarks.json");
  await mkdir(home.profile, { recursive: true });
  await writeFile(file, JSON.stringify({ version: 1, bookmarks: ITEMS, folders: ["Raid / Empty"] }));
  library = await startCommunityLibrary({ folders: sharedFolders().slice(-100) });
  process.env.ZORV_COMMUNITY_LIBRARY_URL = library.address;
  process.env.ZORV_KEYRING_FILE = join(home.folder, "keyring.json");
  game = await startPracticeGame({ endpointFile: home.endpointFile });
  ({ page } = await startApplication(home));
  await pastWelcome(page);
});
after(() => Promise.all([library.stop(), game.stop()]));

const type = (field: string, text: string) => page.locator(field).fill(text);
const click = (control: string) => page.locator(control).click();
/** As fast as nobody can, and without a look at whether the button is ready. */
const clickAgain = (button: string) =>
  page.$eval(button, (button) => {
    for (let click = 0; click < 5; click++) (button as HTMLElement).click();
  });

interface Saved {
  bookmarks: { group: string; name: string; serial: string }[];
  folders: string[];
}
const saved = async (): Promise<Saved> => JSON.parse(await readFile(file, "utf8"));

/** All that a folder of the saved items holds, as seen from there. */
async function contentsOf(folder: string) {
  const { bookmarks, folders } = await saved();
  const isIn = (path: string) => `${path} /`.startsWith(`${folder} /`);
  const within = (path: string) => path.slice(folder.length);
  return {
    folders: folders.filter(isIn).map(within).sort(),
    items: bookmarks
      .filter(({ group }) => isIn(group))
      .map(({ group, name, serial }) => [within(group), name, serial]),
  };
}

test("a folder is shared once, though the first reply gets lost", async () => {
  // The finder knows the form, though nobody has opened it yet.
  await type("#appFinderInput", "your display name");
  await page.keyboard.press("Enter");
  await page.waitForSelector('#communitySubmitFolder > [value="Raid"]');
  for (const folder of ["Elsewhere", "Raid"]) {
    await page.select("#communitySubmitFolder", folder);
    assert.equal(await page.$eval("input#communitySubmitTitle", ({ value }) => value), folder);
  }
  await says(page, "#communitySubmitCount", "To share: 3 items");
  await type("#communitySubmitTitle", TITLE);
  await click("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "Confirm that you want to share the selected folder.");

  await click("#communitySubmitConsent");
  await click("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "Display name is empty");
  assert.ok(await page.$("#communitySubmitCreator:focus"));
  await type("#communitySubmitCreator", "Alice");
  await type("#communitySubmitDescription", "Feed at dawn");
  library.answerNext("lost", "POST /submissions");
  await click("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "can't be reached");
  await clickAgain("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "Submitted for approval.");
  await clickAgain("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "Submitted for approval.");
  const ids = library.calls
    .filter(({ method }) => method === "POST")
    .map(({ body }) => JSON.parse(body).id as string);
  assert.equal(ids.length, 2);
  assert.equal(new Set(ids).size, 1);

  await says(page, "#communityResults strong", TITLE);
  await says(page, "#communityResults", "pending");
  await click("#communityResults button");
  await says(page, "#communityPreviewStatus", "Status: pending.");
  await cancels(page, "#communityWithdrawBtn", "Withdraw this submission from the online library?");
  library.review(ids[0] ?? "", "approved");
});

test("it is found, previewed and imported again as the same folder", async () => {
  await click("#savedItemsLocalBtn");
  await click("#communityOpenBtn");
  await says(page, "#communityStatus", "100 folder(s) on this page.");
  await click("#communityMoreBtn");
  await says(page, "#communityStatus", "1 folder(s) on this page.");
  await click("#communityPreviousBtn");
  await says(page, "#communityStatus", "100 folder(s) on this page.");
  await type("#communitySearch", "vantrell");
  await says(page, "#communityStatus", "1 folder(s) on this page.");
  await click("#communityResults button");
  await click("#communityPreviewMore");
  await page.waitForSelector("#communityPreviewItems li:nth-child(200)");
  // Whoever clicks a folder before his last word is searched for gets both.
  const clicked = await page.evaluate(() => {
    const search = document.querySelector<HTMLInputElement>("#communitySearch");
    search?.setRangeText("raid <b>", 0, search.value.length);
    search?.dispatchEvent(new Event("input", { bubbles: true }));
    const row = document.querySelector<HTMLElement>("#communityResults button");
    row?.click();
    return row?.querySelector("strong")?.textContent ?? "";
  });
  await says(page, "#communityResults", TITLE);
  await says(page, "#communityPreviewTitle", clicked);
  await type("#communitySearch", "no such folder");
  await says(page, "#communityStatus", "No folders found.");
  await type("#communitySearch", "raid <b>");
  await says(page, "#communityStatus", "1 folder(s) on this page.");
  await click("#communityResults button");
  await says(page, "#communityPreviewTitle", TITLE);
  await says(page, "#communityPreviewDescription", "Feed at dawn");
  await says(page, "#communityPreviewItems", "<i>Patience</i>");

  await click("#communityPreviewItems li:nth-child(2) .saved-item-card");
  await says(page, "#savedDeliverySelection", "1 item(s) selected · Community library");
  await click("#savedItemsLocalBtn");
  await says(page, "#savedDeliverySelection", "0 item(s) selected · My saved items");
  await click(".bookmark-row > button");
  await click("#communityOpenBtn");
  await says(page, "#savedDeliverySelection", "1 item(s) selected · Community library");
  await click("#savedSendBtn");
  await click("#savedDeliveryConfirmDialog .primary");
  await answered(page, "Delivery accepted: Delivering 1 item(s) to Alice.");
  const sent = JSON.stringify(game.requests.find(({ body }) => body.action === "give_serial_local")?.body);
  assert.ok(sent.includes(JSON.stringify(ITEMS[1]?.serial)), sent);

  // Whoever opens a folder has nothing selected in it, and shares it by a link.
  await click("#communityResults button");
  await says(page, "#savedDeliverySelection", "0 item(s) selected · Community library");
  const copied = await noteCopied(page);
  await click("#communityCopyBtn");
  await says(page, "#communityCopyStatus", "Share link copied.");
  link = await copied();
  await click("#communitySelectAll");
  await says(page, "#communitySelectedCount", "3 / 3 selected");
  await click("#communityClearSelection");
  for (const place of [1, 3]) await click(`#communityPreviewItems li:nth-child(${place}) .saved-item-card`);
  await click("#communityCopySelected");
  await says(page, "#communitySelectionStatus", "Copied 2 item codes.");
  assert.equal(await copied(), `${ITEMS[0]?.serial}\n${ITEMS[2]?.serial}`);
  await click("#communityPreviewItems li:nth-child(2) .saved-item-card");
  await says(page, "#communitySelectedCount", "3 / 3 selected");

  await type("#communityDestination", "Again");
  await clickAgain("#communityImportBtn");
  await says(page, "#communityCopyStatus", "Imported 3 items into “Again”.");
  await clickAgain("#communityImportBtn");
  await says(page, "#communityCopyStatus", "Imported 3 items into “Again (2)”.");
  assert.deepEqual(await contentsOf("Again"), await contentsOf("Raid"));
  // What the player has chosen of his own items is still chosen.
  await click("#savedItemsLocalBtn");
  await says(page, "#savedDeliverySelection", "1 item(s) selected · My saved items");
  await click("#communityOpenBtn");
});

test("while the library takes its time for an import, other changes are saved", async () => {
  await type("#communityDestination", "Late");
  const held = library.holdNext("GET /folders/");
  await click("#communityImportBtn");
  const goOn = await held;
  await click("#savedItemsLocalBtn");
  await click(".saved-folders summary");
  await type("#bookmarkNewFolderPath", "Meanwhile");
  await click("#bookmarkCreateFolderBtn");
  await says(page, "#bookmarkStatus", "Created folder: Meanwhile.");
  assert.ok((await saved()).folders.includes("Meanwhile"));
  await type("#bookmarkSearch", "Opener");
  goOn();
  await says(page, "#communityCopyStatus", "Imported 3 items into “Late”.");
  const search = await page.$eval("#bookmarkSearch", (field) => (field as HTMLInputElement).value);
  assert.equal(search, "Opener", "what the player has gone on to stays");
  const { folders } = await saved();
  // However often the button was clicked.
  assert.deepEqual(folders.filter((path) => !path.includes("/")).sort(), [
    "Again",
    "Again (2)",
    "Elsewhere",
    "Late",
    "Meanwhile",
    "Raid",
  ]);
  await click("#communityOpenBtn");
});

test("whoever clicks on to another folder no longer sends or saves the one before", async () => {
  await click("#communitySelectAll");
  await page.waitForSelector("#savedSendBtn:enabled");
  const held = library.holdNext("GET /folders/");
  await click("#communityResults button");
  const goOn = await held;
  for (const button of ["#savedSendBtn", "#communityImportBtn"]) {
    assert.ok(await page.$(`${button}:disabled`), button);
  }
  goOn();
  await says(page, "#communityPreviewTitle", TITLE);
});

test("a folder that was changed on its way is neither shown nor imported", async () => {
  const before = await readFile(file);
  const refusal = "Folder integrity check failed. Nothing was imported.";
  library.answerNext("falsified", "GET /folders/");
  await type("#communityDestination", "False");
  await click("#communityImportBtn");
  await says(page, "#communityCopyStatus", refusal);
  library.answerNext("falsified", "GET /folders/");
  await click("#communityResults button");
  await says(page, "#communityPreviewStatus", refusal);
  await says(page, "#communityPreviewTitle", "Select a folder");
  assert.deepEqual(await readFile(file), before);
});

test("in a small window, a link that leads nowhere is still there to be mended", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await click(".community-folder [data-community-back]");
  await click(".community-browse summary");
  await type("#communityLink", "half a link");
  await click("#communityLinkBtn");
  await says(page, "#communityStatus", "Paste a community folder link or ID.");
  await type("#communityLink", link);
  await click("#communityLinkBtn");
  await says(page, "#communityPreviewTitle", TITLE);
  await page.waitForSelector("#communityPreviewItems li", { visible: true });
});

test("the AFK lobby takes all items of a folder, be it the player's own or a shared one", async () => {
  await openPage(page, "AFK Lobby");
  await click("#afkLootDetails summary");
  await page.waitForSelector('#afkBookmarkFolder [value="Raid / Long Guns"]');
  await click("#afkAddFolder");
  await answered(page, "Choose a folder first.");
  await page.select("#afkBookmarkFolder", "Raid / Long Guns");
  await says(page, "#afkBookmarkNote", "2 bookmark(s) in this view.");
  await click("#afkAddFolder");
  await answered(page, "Added 2 item code(s) to AFK loot pool.");
  await click("#afkAddGuaranteedFolder");
  await answered(page, "Added 2 item code(s) to AFK guaranteed items.");
  await page.waitForSelector("[name=loot]:checked");
  await click("#afkCommunity summary");
  for (const button of ["#afkCommunityNext", "#afkCommunityPrevious"]) await click(button);
  await says(page, "#afkCommunityFolder", TITLE);
  await type("#afkCommunitySearch", TITLE);
  await page.keyboard.press("Enter");
  const folder = await page.waitForSelector("#afkCommunityFolder > :nth-child(2):last-child");
  await page.select(
    "#afkCommunityFolder",
    (await folder?.evaluate((row) => row.getAttribute("value"))) ?? "",
  );
  await click("[data-afk-community=pool]");
  await says(page, "#afkCommunityNote", `Added 3 item code(s) from “${TITLE}” to the loot pool.`);
  const pool = await page.$eval("#afkCodes", (field) => (field as HTMLTextAreaElement).value);
  const codes = [1, 2, 0, 1, 2].map((at) => ITEMS[at]?.serial);
  assert.deepEqual(pool.split("\n"), codes);
});

test("whoever withdraws his folder has taken it out of the library", async () => {
  await openPage(page, "Saved Items & Community");
  await click(".community-folder [data-community-back]");
  await click("#communityMineBtn");
  await says(page, "#communityResults", "pending");
  await click("#communityResults button");
  // Whoever looks at it reads what has become of it since.
  await says(page, "#communityResults", "approved");
  await click("#communityWithdrawBtn");
  await click("#confirmDialog .primary");
  await says(page, "#communityPreviewStatus", "Status: withdrawn.");
  await click(".community-folder [data-community-back]");
  await click("[data-community-list=all]");
  await says(page, "#communityStatus", "No folders found.");
});

test("whoever is at his next folder by then reads which one has been submitted, and can submit that as well", async () => {
  await click("#savedItemsShareBtn");
  await page.select("#communitySubmitFolder", "Elsewhere");
  const texts = await page.$$eval("#communitySubmitTitle, #communitySubmitDescription", (fields) =>
    fields.map((field) => (field as HTMLInputElement).value),
  );
  assert.deepEqual(texts, ["Elsewhere", ""], "what was said of the last folder is not said of this one");
  await type("#communitySubmitTitle", "Gifts");
  const held = library.holdNext("POST /submissions");
  await page.evaluate(() => {
    for (const control of ["#communitySubmitConsent", "#communitySubmitBtn"])
      document.querySelector<HTMLElement>(control)?.click();
  });
  const goOn = await held;
  const heldNext = library.holdNext("POST /submissions");
  await page.select("#communitySubmitFolder", "Again");
  // He has agreed to share the other one.
  await clickAgain("#communitySubmitBtn");
  await says(page, "#communitySubmitStatus", "Confirm that you want to share the selected folder.");
  await page.$eval("#communitySubmitConsent", (box) => (box as HTMLElement).click());
  await clickAgain("#communitySubmitBtn");
  goOn();
  // Its answer takes the place of this one.
  const goOnNext = await heldNext;
  await says(page, "#communitySubmitStatus", "Gifts: Submitted for approval.");
  goOnNext();
  assert.equal(JSON.parse(library.calls.at(-1)?.body ?? "").folder.items.length, 3);
});
