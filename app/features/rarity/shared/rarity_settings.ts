import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

export const RARITY_KEYS = ["common", "uncommon", "rare", "epic", "legendary", "pearlescent"] as const;

/** How often each drops: whole percentages from 0 to 100. */
export type RarityPreset = Record<(typeof RARITY_KEYS)[number], number>;

export const DEFAULT_RARITY_PRESET: Readonly<RarityPreset> = {
  common: 100,
  uncommon: 100,
  rare: 100,
  epic: 100,
  legendary: 100,
  pearlescent: 100,
};

export interface RaritySettings {
  version: 1;
  preset: RarityPreset;
  rememberOnStart: boolean;
  /** Empty as long as nothing was saved. */
  updated_at: string;
}

export const raritySettingsOperations = {
  loadRaritySettings: forPageAndPhone<[], StoreReadResult<RaritySettings>>(),
  saveRaritySettings: forPageAndPhone<
    [settings: Omit<RaritySettings, "updated_at">],
    StoreWriteReply<RaritySettings>
  >(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof raritySettingsOperations> {}
}
