/** Where one can travel to, as the data catalogs describe it. */

export interface TravelMap {
  /** By this name commands and stations mean it. */
  map?: string;
  display_name?: string;
  map_key?: string;
  mappath?: string;
}

export interface TravelStation {
  /** By this name commands mean it. */
  station?: string;
  /** Its map. */
  world?: string;
  category?: string;
  display_name?: string;
  station_name?: string;
  station_key?: string;
}
