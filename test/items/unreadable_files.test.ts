import assert from "node:assert/strict";
import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { Home } from "../application.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

const MOVEMENT = Buffer.from('\uFEFF{"preset": {"speedScale": "3"}}', "utf16le");
const RARITY = Buffer.from('{"version": 2, "weights": {"epic": 5}}');

let home: Home;
let page: Page;

before(async () => {
  ({ page, home } = await newUser(async ({ profile }) => {
    await writeFile(join(profile, "movement_settings.json"), MOVEMENT);
    await writeFile(join(profile, "rarity_settings.json"), RARITY);
  }));
  await pastWelcome(page);
});

test("a preset's panel says why its file could not be read, and where a save has kept it", async () => {
  const cases = [
    ["Movement & Flight", "movement", "#movementSavedSummary", "#movementSavePresetBtn", "UTF-8", MOVEMENT],
    ["Drop Rates & Rarity", "rarity", "#rarityStatus", "#raritySavePresetBtn", "this version", RARITY],
  ] as const;
  for (const [name, file, line, save, reason, old] of cases) {
    await openPage(page, name);
    await says(page, line, reason);
    await page.click(save);
    await says(page, line, `kept as ${file}_settings.malformed-`);
    assert.ok(await page.$(`${line}.warning`));
    const aside = (await readdir(home.profile)).find((entry) => entry.startsWith(`${file}_settings.malf`));
    assert.deepEqual(await readFile(join(home.profile, aside ?? "")), old);
  }
});
