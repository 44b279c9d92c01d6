import assert from "node:assert/strict";
import { readFileSync } from "node:fs";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { DEFAULT_RARITY_PRESET } from "../shared/rarity_settings.ts";
import {
  normalizeRarityPreset,
  raritySettingsFilePath,
  raritySettingsHandlers,
} from "./rarity_settings_store.ts";

const profile = temporaryFolder();

test("every rarity has a whole percentage", () => {
  const cases: [value: unknown, percentage: number][] = [
    [150, 100],
    [-3, 0],
    ["abc", 100],
    ["", 0],
    [33.5, 34],
    [" 12.4 ", 12],
    [null, 0],
    [true, 1],
    [undefined, 100],
    [{ valueOf: 1, toString: 1 }, 100],
    [[5], 100],
  ];
  for (const [epic, percentage] of cases) {
    assert.deepEqual(normalizeRarityPreset({ epic }), { ...DEFAULT_RARITY_PRESET, epic: percentage });
  }
});

test("the page can tell a saved preset from none", async () => {
  const { loadRaritySettings: load, saveRaritySettings: save } = raritySettingsHandlers(profile);
  const context = { sender: { id: 1 } };
  const none = { version: 1, preset: DEFAULT_RARITY_PRESET, rememberOnStart: false, updated_at: "" };
  assert.deepEqual((await load(context)).data, none);

  const saved = await save(context, { version: 1, preset: DEFAULT_RARITY_PRESET, rememberOnStart: true });
  assert.ok(saved.ok && saved.data.updated_at && saved.data.rememberOnStart);
  assert.deepEqual(await load(context), saved);
  assert.deepEqual(JSON.parse(readFileSync(raritySettingsFilePath(profile), "utf8")), saved.data);
});
