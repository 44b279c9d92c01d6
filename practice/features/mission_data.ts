/** What there is to do in the practice game. The campaigns have the game's own names, so that their order shows. */

import { campaigns, ZorvMissionPlaythrough } from "../../app/features/missions/shared/index.ts";
import { knownMaps, knownStations } from "./shipped_data.ts";

export interface KnownMission {
  name: string;
  title: string;
  category: string;
  /** The content that a player needs for it; everybody has the game itself. */
  pack: string;
  /** What has to be completed first, by name. */
  after: string[];
  /** In the order in which they are done. */
  objectives: string[];
  /** Can be had again and again. */
  isRepeatable?: boolean;
  /** It is in the game's files, but never offered. */
  isMissing?: boolean;
}

/** By campaign, in the order in which they are played. */
const titles: Readonly<Record<string, readonly string[]>> = {
  story: [
    "Lights Out in Block Nine",
    "Driftwood",
    "Tall Grass, Short Fuse",
    "The Quiet Mill",
    "Seed Money",
    "Thin Air",
    "Glass Underfoot",
    "The Weathervane",
    "Rope and Ruin",
    "Two Left Hands",
    "Avalanche Insurance",
    "A Crack in the Plan",
    "Summit Meeting",
    "Everything Breaks Twice",
    "Somebody Owes Us a Siren",
    "Moonlighting",
    "Knock Politely",
    "The Long Staircase",
    "Out of Office",
    "The Last Appointment",
    "Sweeping Up",
  ],
  cowbell: [
    "An Invitation in Red",
    "Bring Your Own Shovel",
    "The Hollow Choir",
    "Bad Blood, Good Price",
    "Nobody Stays Buried",
    "Last Bell",
  ],
  harmonica: [
    "Welcome Drinks",
    "Luggage With Teeth",
    "The Guest in Room Zero",
    "Do Not Disturb",
    "All Inclusive",
    "Checkout Time",
    "The Floor Is Lava",
    "Lost in the Mail",
    "Deep Tissue",
    "Standing Ovation",
    "One Star Review",
  ],
  mandolin: ["Four of Me"],
};

const steps = [
  "Find the informant",
  "Clear the yard",
  "Restart the generator",
  "Carry the core to the gate",
  "Defeat the guard captain",
  "Search the lockers",
  "Follow the trail",
  "Talk to the mechanic",
];

/** Neighbours have others. */
const objectivesOf = (at: number, count = 3): string[] =>
  Array.from({ length: count }, (_, step) => steps[(at * count + step) % steps.length] ?? "");

const packOf = (campaign: string): string =>
  campaign === "story" ? "" : (campaigns.find(({ value }) => value === campaign)?.text ?? "");

const playthrough = Object.entries(ZorvMissionPlaythrough);

const mainMissions = playthrough.map(([name, { campaign, number, rank, parallel }]): KnownMission => {
  const before = playthrough.slice(0, rank).filter(([, other]) => other.campaign === campaign);
  return {
    name,
    title: titles[campaign]?.[number - 1] ?? name,
    category: "Main mission",
    pack: packOf(campaign),
    after: before.filter(([, other]) => !(parallel && other.parallel)).map(([name]) => name),
    objectives: objectivesOf(rank),
  };
});

const sideMissions = [
  "A Bridge Too Short",
  "Bottled Lightning",
  "Borrowed Teeth",
  "Dead Letter Office",
  "Fish Story",
  "Good Boy, Bad Robot",
  "Half a Treasure Map",
  "Hot Soup",
  "Jukebox Heroes",
  "Paint It Loud",
  "Pest Control",
  "Scrap Opera",
  "Second Breakfast",
  "Speed Dating",
  "The Honest Thief",
  "The Wrong Horn",
  "Tooth and Nail Salon",
  "Unlicensed Surgery",
].map(
  (title, at): KnownMission => ({
    name: `Mission_Side_${title.replace(/\W/g, "")}`,
    title,
    category: "Side mission",
    pack: "",
    after: [],
    objectives: objectivesOf(at),
  }),
);

const bounties = ["Big Marge", "The Tinker", "Old Rust"].map(
  (who, at): KnownMission => ({
    name: `Mission_Bounty_${who.replace(/\W/g, "")}`,
    title: `Wanted: ${who}`,
    category: "Bounty",
    pack: "",
    after: [],
    objectives: objectivesOf(at),
    isRepeatable: true,
  }),
);

const microMissions = [1, 2, 3].map(
  (part): KnownMission => ({
    name: `Mission_Micro_BackMcCrackyPt${part}`,
    title: `Back to Work, Part ${part}`,
    category: "Micro mission",
    pack: "",
    after: [],
    objectives: objectivesOf(part, 1),
    isMissing: part > 1,
  }),
);

export const knownMissions = [...mainMissions, ...sideMissions, ...bounties, ...microMissions];

export const packs = [...new Set(mainMissions.map(({ pack }) => pack))].filter(Boolean);

/** What can be put right on the map and in the records, by what the player works on. */
export const listChores = (): Readonly<Record<string, { name: string; title: string }[]>> => ({
  map_locations: knownMaps().map(({ map = "", display_name: title = map }) => ({ name: map, title })),
  travel_stations: knownStations().map(({ station = "", display_name: title = station }) => ({
    name: station,
    title,
  })),
  travel_requirements: [
    { name: "Gate_Harbour", title: "The harbour gate" },
    { name: "Gate_Summit", title: "The summit lift" },
  ],
  challenge_credit: [
    { name: "Credit_Driftwood", title: "Campaign credit for Driftwood" },
    { name: "Credit_Grassroots", title: "Grassroots credit for The Quiet Mill" },
  ],
});
