import { CARD_ORIGIN } from "./card_document.ts";

/** Below them lies what the card's document may load. */
export const ASSETS_PATH = "/assets/";

/** The game's styles and data name a picture by the pack it comes from; each pack has its folder in `native_card_ui`. */
const PACK_FOLDERS = {
  coui: "",
  common: "DLC/Common/",
  raid1: "DLC/Raid1/",
  raid2: "DLC/Raid2/",
  tuba: "DLC/Tuba/",
  harmonica: "DLC/Harmonica/",
  cowbell: "DLC/Cowbell/",
  cello: "DLC/Cello/",
};

const PACK = new RegExp(`\\b(${Object.keys(PACK_FOLDERS).join("|")})://`, "gi");

/** "coui://uiresources/a.png" becomes an address that a browser loads, wherever it stands in the text. */
export const withAssetAddresses = (text: string): string =>
  text.replace(
    PACK,
    (_, pack: string) =>
      CARD_ORIGIN + ASSETS_PATH + PACK_FOLDERS[pack.toLowerCase() as keyof typeof PACK_FOLDERS],
  );
