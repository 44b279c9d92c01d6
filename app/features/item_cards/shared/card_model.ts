/** What the game's card templates draw a card from. The keys are theirs. */

export interface CardStatEntry {
  ident?: string;
  /** The address of its icon, such as "coui://uiresources/…png"; empty without one. */
  image: string;
  value: string;
  /** Better or worse than another item; empty when nothing is compared. */
  comparison: string;
  loc_text?: string;
  description?: string;
  idx?: unknown;
  priority?: unknown;
}

export interface NativeCardModel {
  name: string;
  /** "common" to "pearl"; empty hides the pips. */
  rarityident: string;
  showrarity: boolean;
  manufacturer: string;
  /** Chooses the sections: "weapon", "shield", "gadget", "repair_kit", "enhancement" or "classmod". */
  itemtype: string;
  itembasetype: string;
  whiteheader: string;
  thumbnailicon: string;
  showlevel: boolean;
  level: string;
  leveltoolow: boolean;
  headline: CardStatEntry;
  hasheadline: boolean;
  primary_stat_entries: CardStatEntry[];
  secondary_stat_entries: CardStatEntry[];
  tertiary_stat_entries: CardStatEntry[];
  text_stat_entries: CardStatEntry[];
  primaryactive: boolean;
  secondaryactive: boolean;
  tertiaryactive: boolean;
  textstatsactive: boolean;
  redtext: string;
  showprice: boolean;
  price: string;
  showelement1: boolean;
  showelement2: boolean;
  damagetype1: string;
  damagetype2: string;
  elementtext: string;
  secondelementtext: string;
  elementswapdelay: number;
  itemcardshowdelay: number;
  abbreviated: boolean;
  bannertype: string;
  bannertext: string;
  horizontalsplit: boolean;
  cardisflipped: boolean;
  firmwarevisible: boolean;
  legendarystatvisible: boolean;
  mousepositioned: boolean;
  compare: boolean;
  comparemode: boolean;
  showglyphs: boolean;
  glyphs: { action: string; loctext: string }[];
  /** A class mod with more than three skills keeps all of them in sight. */
  extendedpassives?: boolean;
  /** These come from the game alone, which may also send others. */
  legendarystat?: CardStatEntry;
  firmware?: CardStatEntry;
  firmwarecount?: number;
  firmwareident?: string;
  firmwarestring?: string;
  firmwaretransfered?: boolean;
  artworkwarnings?: string[];
}
