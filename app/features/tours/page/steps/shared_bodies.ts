/** What several tours say, as they come past the same place. */

export const FIND =
  "“Home” has every page, sorted by what you want to do, and the sidebar has the same groups. Ctrl+K finds any control by a word. Opening a page does nothing in your game.";

export const MAYHEM =
  "Choose a player and a “Mayhem rank” from 1 to 20, then press “Unlock Mayhem”. Ranks already reached stay, and from rank 5 on Hardcore is open, too. The UVH buttons act on everybody who is in the lobby now, and that can't be undone.";

export const SAVED =
  "“My saved items” are yours, and “Community library” has what others share. With “Select Multiple” you mark several at once. Point at an item to see its card; “View card” keeps it open.";

export const SCOPE =
  "First say who gets your boosts: “Me”, “All Players”, “Other Players” or “Named Player”. “Spawn near” says at whose side enemies and loot appear. “Kick Player” throws somebody out of the session.";

export const CONVERT =
  "Paste an item's code and press “Convert”: you read what the item is made of, or get the code for such a text. It works without the game, and gives nothing to anybody.";

export const HOARD =
  "“Start Hoard” sends the first wave; the next one comes once all have fallen. “Stop Run” pauses the hoard, and “Emergency Clear” ends it and removes every enemy that is left. It needs the game.";

export const MAPS =
  "Choose a map, then a station on it. The searches above the lists shorten them. Choosing alone takes nobody anywhere.";

export const TRAVEL =
  "“Travel to Selected Station” takes the whole party there at once, so tell your friends first. “Add Station to Favorites” keeps it for the next time.";

export const MOVEMENT =
  "One click on “Fast” or “Moon” works at once. Your own values wait until you press “Apply Now”, so try them without a care. “Save Preset” keeps them, and “Reset Defaults” brings back how the game usually plays.";

export const SLOTS =
  "Each slot holds a command for the menu that F7 opens in the game. Choose a slot here, give it a command, and press “Save Slot”. The game has to run with its mod, so that it hears of the change.";

export const MENU_CLOSES =
  "“Travel to Selected Map” loads a new map, and the Quick Menu closes with the old one. Press F7 again once you have arrived.";

export const ACTIVITY =
  "Here stands what you have done lately, what the game answered, and what went wrong. Copy the lines that matter before you report an issue.";

export const ARRANGE =
  "Drag a panel by its title to where you want it, or drop it onto the middle of another one to stack both. “Panels” hides and shows them, and “Reset layout” brings back the first arrangement. Each tab keeps its own.";

export const LANES =
  "“Check for All Updates” only looks: it installs nothing. Below, Desktop App, Game SDK Stack, Catalog Data and Saved Settings and Backups have their own buttons. Close Borderlands 4 before you install its mod.";
