import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { cancels } from "../cancelled_question.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

const [CODE, OTHER_CODE] = [1, 2].map((seed) =>
  codeOfText(`13, 0, 1, 50| 2, ${seed}|| {1} {2} {3} {4} {5}|`),
);

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page } = await newUser(async ({ profile, endpointFile }) => {
    const bookmarks = ["Bee", "Wasp"].map((name) => ({ id: name, name, group: "Bugs", serial: CODE }));
    await writeFile(join(profile, "serial_bookmarks.json"), JSON.stringify({ version: 1, bookmarks }));
    game = await startPracticeGame({ endpointFile });
  }));
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob");
});
after(() => game.stop());

const click = (control: string) => page.$eval(control, (control) => (control as HTMLElement).click());

async function chooseAllMissions(): Promise<void> {
  await page.select("#missionScope", "all");
  await says(page, "#missionPreviewSummary", "63 catalog entries");
  await click("#missionSharedAck");
}

async function openCodeForBob(): Promise<void> {
  await page.waitForSelector(".bl4-code-card");
  await click(".bl4-code-card > button");
  await page.select("#bl4TargetSelect", "1|Bob");
}

async function selectItemForBob(): Promise<void> {
  await page.waitForSelector(".bookmark-row");
  await click(".bookmark-row button");
  await page.select("#savedSendMode", "selected");
}

async function typeOtherCode(): Promise<void> {
  await page.$eval("#bookmarkEditor", (fold) => fold.toggleAttribute("open", true));
  await page.click("#bookmarkSerial", { count: 3 });
  await page.keyboard.type(OTHER_CODE ?? "");
}

async function saveHoard(): Promise<void> {
  await page.waitForSelector("[data-hoard-pick]");
  await click("[data-hoard-pick] > :first-child");
  await click("#hoardApplyActorBtn");
  await click("#hoardAddWaveBtn");
  await click("#hoardApplyActorBtn");
  await page.$eval("#hoardFavoriteName", (field) => Object.assign(field, { value: "Foxes" }));
  await click("#hoardFavoriteSavePlanBtn");
  await says(page, "#hoardFavoriteSelect", "Foxes");
}

const questions: [label: string, button: string, question: string, prepare?: () => Promise<void>][] = [
  ["Party & Chaos", "[data-action=chaos_drop_backpack]", "Drop your whole backpack?"],
  ["Party & Chaos", "[data-action=chaos_clear_empty_backpack_memory]", "Forget them?"],
  ["Levels, XP & Skills", "[data-action=reset_skills]", "Reset your character's skill tree?"],
  [
    "Missions & Replay",
    "#missionRunBtn",
    "Complete 52 missions for everyone in the lobby?",
    chooseAllMissions,
  ],
  ["Missions & Replay", "#missionResetAllBtn", "Make every completed mission playable again, for everyone"],
  ["Item Catalog", "#bl4SendBtn", '" to Bob', openCodeForBob],
  ["Saved Items & Community", "#savedSendBtn", 'Deliver 1 serial(s) from "Bee" to Bob?', selectItemForBob],
  ["Saved Items & Community", "#bookmarkDeleteBtn", "Delete 1 selected bookmark(s)?"],
  [
    "Saved Items & Community",
    "#bookmarkSaveBtn",
    '"Bee" gets the code that is in the editor.',
    typeOtherCode,
  ],
  ["Saved Items & Community", "#bookmarkNewBtn", "What you have typed in the code editor is not saved yet"],
  ["Saved Items & Community", "#bookmarkDuplicateBtn", "What you have typed in the code editor is not saved"],
  [
    "Saved Items & Community",
    "#bookmarkDeleteFolderBtn",
    'Delete folder "Bugs", its subfolders, and 2 bookmark(s)?',
    () => click('[data-saved-folder="Bugs"]'),
  ],
  [
    "Hoard Builder",
    "#hoardFavoriteSaveWaveBtn",
    "takes the place of the favorite “Foxes” (2 wave(s)).",
    saveHoard,
  ],
  ["Updates & Backups", "#installOak2Btn", "into your Borderlands 4 folder"],
  ["Updates & Backups", "#installSdkModBtn", "Install or replace Plovrin.sdkmod and Quillarn"],
  // The code that is not saved.
  ["Updates & Backups", "#updateInstallBtn", "What you have typed is not kept."],
  ["Updates & Backups", "#dataCacheClearBtn", "Clear downloaded BL4/catalog cache?"],
  ["Updates & Backups", ".workspace-mode-button", "What you have typed is not kept."],
];

test("whoever is asked first, and says no, has lost nothing and given nothing away", async () => {
  for (const [label, button, question, prepare] of questions) {
    await openPage(page, label);
    await prepare?.();
    await cancels(page, button, question);
  }
});
