/** One gem for each step of rarity, in a strip that a card shows as one picture. */

const GEM = `
  <path d="M18 1l14 15-14 15L4 16z"/>
  <path fill="#fff" fill-opacity=".75" d="M18 1v15H4z"/>
  <path fill="#fff" fill-opacity=".3" d="M18 1l14 15H18z"/>
  <path fill="#000" fill-opacity=".3" d="M18 31V16h14z"/>`;

const COMPONENT = "uiresources/components/rarity_pips/assets/ui_art_asset";

const STRIPS: [file: string, colours: string[]][] = [
  [`${COMPONENT}/rarity_pip_01_common`, Array(1).fill("#aab3c4")],
  [`${COMPONENT}/rarity_pip_02_uncommon`, Array(2).fill("#45b957")],
  [`${COMPONENT}/rarity_pip_03_rare`, Array(3).fill("#3a8ff0")],
  [`${COMPONENT}/rarity_pip_04_epic`, Array(4).fill("#9a55ee")],
  [`${COMPONENT}/rarity_pip_05_legendary`, Array(5).fill("#f08a1c")],
  [
    "DLC/Common/uiresources/dlc_rarity_pips/assets/rarity_pip_06_pearl",
    ["#58dfe6", "#74c8f4", "#a3aef8", "#d59cf0", "#f5a3cd", "#f9c3a8"],
  ],
];

const strip = (colours: readonly string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${colours.length * 36}" height="32">${colours
    .map((colour, place) => `<g fill="${colour}" transform="translate(${place * 36})">${GEM}</g>`)
    .join("")}</svg>`;

/** By the path of its file, without the ending. */
export const rarityPips: ReadonlyMap<string, string> = new Map(
  STRIPS.map(([file, colours]) => [file, strip(colours)]),
);
