/** The order in which the campaigns' missions are played, which the game does not tell. */

const campaignTitles = {
  story: "Story",
  cowbell: "Vault of the Damned",
  harmonica: "FL4K and the Last Resort",
  mandolin: "A Zane To Kill For",
} as const;

type Campaign = keyof typeof campaignTitles;

interface PlaythroughEntry {
  /** Its place among the missions of all campaigns. */
  rank: number;
  /** Its place in its own campaign, from 1. */
  number: number;
  /** "Story 05" */
  label: string;
  /** Others may be played alongside. */
  parallel: boolean;
  campaign: Campaign;
}

/** By the game's names, whose capitals are as odd as here. */
const order: readonly [name: string, campaign: Campaign, parallel?: "parallel"][] = [
  ["Mission_Main_PrisonPrologue", "story"],
  ["Mission_Main_Beach", "story"],
  ["Mission_Main_Grasslands1", "story"],
  ["Mission_Main_Grasslands2", "story"],
  ["mission_main_grasslands2b", "story", "parallel"],
  ["Mission_Main_Mountains1", "story", "parallel"],
  ["Mission_Main_Shatteredlands1", "story", "parallel"],
  ["mission_main_cowbell0", "cowbell"],
  ["Mission_Main_Harmonica0", "harmonica"],
  ["Mission_Main_Grasslands3", "story", "parallel"],
  ["Mission_Main_Mountains2", "story", "parallel"],
  ["mission_main_shatteredlands1b", "story", "parallel"],
  ["mission_main_harmonica1", "harmonica"],
  ["Mission_DLC_Mandolin", "mandolin"],
  ["mission_main_cowbell1", "cowbell"],
  ["Mission_Main_Mountains2b", "story", "parallel"],
  ["Mission_Main_Shatteredlands2", "story", "parallel"],
  ["Mission_Main_Cowbell2", "cowbell"],
  ["Mission_Main_Harmonica2", "harmonica"],
  ["Mission_Main_Mountains3", "story", "parallel"],
  ["Mission_Main_Shatteredlands3", "story", "parallel"],
  ["Mission_Main_Cowbell3", "cowbell"],
  ["Mission_main_Harmonica2B", "harmonica"],
  ["Mission_Main_SearchForLilith", "story"],
  ["Mission_Main_Cowbell4", "cowbell"],
  ["Mission_Main_Harmonica3", "harmonica", "parallel"],
  ["Mission_Main_Harmonica3_Hotel", "harmonica", "parallel"],
  ["Mission_Main_Harmonica3_Lava", "harmonica", "parallel"],
  ["Mission_Main_Harmonica3_Logistics", "harmonica", "parallel"],
  ["Mission_Main_Harmonica3_Spa", "harmonica", "parallel"],
  ["Mission_Main_Harmonica3_Theatre", "harmonica", "parallel"],
  ["Mission_Main_Elpis", "story"],
  ["Mission_Main_Harmonica4", "harmonica", "parallel"],
  ["Mission_Main_Cowbell5", "cowbell"],
  ["Mission_Main_City1", "story"],
  ["mission_main_city1_b", "story"],
  ["Mission_Main_City2", "story"],
  ["Mission_Main_City3", "story"],
  ["mission_main_cityepilogue", "story"],
];

function listPlaythrough(): Record<string, PlaythroughEntry> {
  const numbers: Partial<Record<Campaign, number>> = {};
  const entries = order.map(([name, campaign, parallel], rank) => {
    const number = (numbers[campaign] ?? 0) + 1;
    numbers[campaign] = number;
    const label = `${campaignTitles[campaign]} ${String(number).padStart(2, "0")}`;
    return [name, { rank, number, label, parallel: parallel !== undefined, campaign }];
  });
  return Object.fromEntries(entries);
}

export const ZorvMissionPlaythrough: Readonly<Record<string, PlaythroughEntry>> = listPlaythrough();

/** Undefined for a mission that belongs to no campaign. */
export const playthroughOf = (name: string): PlaythroughEntry | undefined =>
  Object.hasOwn(ZorvMissionPlaythrough, name) ? ZorvMissionPlaythrough[name] : undefined;

/** In the order in which they first come. */
export const campaigns = Object.entries(campaignTitles).map(([value, text]) => ({ value, text }));
