/** The game's maps, and where travellers can arrive on them. */

import type { TravelMap, TravelStation } from "../../app/features/travel/shared/places.ts";

/**
 * The id is given only where it can't be derived from the name.
 */
type Station = [category: string, name: string, id?: string];
/**
 * Here the id is the map's, with its ending: a given one is taken as it stands, and no `_P` is
 * added to it.
 */
type Place = [kind: string, name: string, stations: Station[], id?: string];

/**
 * These five leave the id out, so a station made with them gets its id from its name. One with an
 * id of its own has to be written out as a tuple.
 */
const stop = (name: string): Station => ["Fast Travel", name];
const boss = (name: string): Station => ["Boss", name];
const bunker = (name: string): Station => ["Bunker", name];
const house = (name: string): Station => ["Safehouse", name];
const vault = (name: string): Station => ["Vault", name];

// The last two are the places that the page offers by name.
const PLACES: Place[] = [
  ["World", "Brasshaven", [stop("Harbour Steps"), stop("Clock Market"), house("The Dry Anchor")]],
  [
    "World",
    "Cinder Flats",
    [
      stop("Dust Gate"),
      stop("Lantern Crossing"),
      stop("Windmill Row"),
      house("Kettle House"),
      bunker("Bunker Nine"),
      boss("The Patient Furnace"),
    ],
  ],
  [
    "World",
    "Larkwhistle Moor",
    [stop("Reed Landing"), stop("Shepherd's Bell"), house("Peat Cottage"), vault("Vault of Small Hours")],
  ],
  [
    "World",
    "Ember Coast",
    [stop("Lighthouse Road"), stop("Driftwood Pier"), bunker("Gull Bunker"), boss("Old Mother Brine")],
  ],
  ["World", "Hollow Orchard", [stop("Cider Press"), stop("Ladder Hill"), house("Beekeeper's Loft")]],
  [
    "World",
    "Saltglass Basin",
    [stop("Mirror Dock"), stop("Caravan Rest"), bunker("Deep Shelf"), vault("Vault of Glass")],
  ],
  ["Fortress", "Fort Kettledrum", [stop("Main Gate"), stop("Signal Tower"), boss("Sergeant Thunderclap")]],
  ["Fortress", "Fort Milestone", [stop("Supply Yard"), stop("North Wall"), boss("The Quartermaster")]],
  ["Dungeon", "Fencepost Mine", [stop("Lift Shaft"), stop("Lower Gallery"), boss("Foreman Gravel")]],
  ["Dungeon", "Jam Cellar", [stop("Cellar Door"), boss("The Preserver")]],
  ["Dungeon", "Tidewater Works", [stop("Sluice Room"), stop("Pump Hall"), boss("Valve Keeper")]],
  ["Raid", "The Sunken Choir", [stop("Choir Steps"), boss("Conductor of Silt")]],
  ["Raid", "Ashen Crown", [stop("Throne Stair"), boss("The Last Vowkeeper")]],
  ["Raid", "Boss Arena", [["Boss", "Boss Fight Exit", "BossFightExit"]], "Tuba_P"],
  ["Dungeon", "Testing Grounds", [["Start", "Start", "LT_DGN_VisionQuest_Start"]], "Bespoke_VisionQuest"],
];

/** As the game names it: letters alone. */
const idOf = (name: string): string => name.replace(/\W/g, "");

/**
 * The default fills in only a missing id: "Fort Kettledrum" becomes `FortKettledrum_P`, while
 * "Boss Arena" keeps `Tuba_P`. Maps and stations are both made from this list, so a station's
 * `world` is always the `map` of an entry in `travelMaps`.
 */
const places = PLACES.map(([kind, name, stations, id = `${idOf(name)}_P`]) => ({ kind, name, stations, id }));

/**
 * The kind is a folder in the path, and the id stands there twice, as folder and as file:
 * `/Game/Maps/Raid/Tuba_P/Tuba_P`. Changing a place's kind therefore moves its map.
 */
export const travelMaps: TravelMap[] = places.map(({ kind, name, id }) => ({
  map: id,
  display_name: name,
  map_key: id.toLowerCase(),
  mappath: `/Game/Maps/${kind}/${id}/${id}`,
}));

/**
 * "Shepherd's Bell" on Larkwhistle Moor becomes `LarkwhistleMoor_P.ShepherdsBell`, with the key
 * `larkwhistlemoor_p_shepherdsbell`. The map's id in front keeps apart stations of the same name
 * on different maps; within one place, names must still differ once spaces and punctuation are
 * gone.
 */
export const travelStations: TravelStation[] = places.flatMap(({ stations, id: world }) =>
  stations.map(([category, name, id = idOf(name)]) => ({
    station: `${world}.${id}`,
    world,
    category,
    display_name: name,
    station_name: id,
    station_key: `${world}_${id}`.toLowerCase(),
  })),
);
