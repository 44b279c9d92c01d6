import { downloadPage } from "../../../../../publisher.json";
import { openLink } from "../../../../page/header/links.ts";
import { openPanel } from "../../../../page/reveal.ts";
import {
  ACTIVITY,
  ARRANGE,
  CONVERT,
  FIND,
  HOARD,
  LANES,
  MAPS,
  MAYHEM,
  MOVEMENT,
  SAVED,
  SCOPE,
  SLOTS,
  TRAVEL,
} from "./shared_bodies.ts";
import { atToolbar, inLayout, panel, step, type TourStep, VIEW_MENU } from "./step.ts";

const NAVIGATION = ["#workspaceNavigation", "#workspaceMenuBtn"];

const welcome = (more: string, at: string): TourStep =>
  step(
    "Welcome to Brassfern",
    `Items, levels and travel for you and your friends, while you play. This tour changes nothing in your game.\n\n${more}`,
    at,
  );

const choices = (title: string): TourStep => ({
  ...step(
    title,
    "Pick a tour, and after it you are back here. None changes your game.\n\nYou can leave a tour at any time, and start it again from App → Walkthroughs.",
  ),
  type: "choices",
});

const find = step("Find your next task", FIND, ".workspace-home-grid");

const recipient: TourStep = {
  ...step(
    "Choose the recipient beside the action",
    "“Apply to” says who gets it: you, one friend, or several players at once. Some tools always act on your own character, others on everybody in the lobby; a note beside them says so.",
    panel("boost-scope"),
  ),
  on: panel("boost-levels"),
};

/** In the task workspace. */
const HOME = panel("boost-essentials");

const view: TourStep = {
  ...step(
    "Text size, language and appearance",
    "Text size and spacing are in App → View. The language is in App, too, with an Australian slang that swears for fun. “Classic layout” has panels that you move yourself, in place of these pages.",
    VIEW_MENU,
  ),
  on: HOME,
};

const inWorkspace: TourStep[] = [
  welcome(
    "Every task starts here, on Home. What acts on the game needs Borderlands 4 with its mod, and a character loaded; App & Tools → Updates & Backups installs the mod. Catalog, saved items and editor also work without the game.",
    ".home > .head",
  ),
  find,
  step(
    "Connection and players",
    "“Status” at the top and “Refresh Status” here ask the game who is in your party. Look there before you choose somebody. Until Borderlands 4 runs and a character is loaded, nothing that needs the game works.",
    panel("boost-target"),
  ),
  recipient,
  step("Mayhem unlocks and UVH", MAYHEM, panel("boost-uvh")),
  step(
    "Prepare items before starting AFK",
    "There are two lists: from the loot pool each guest's items are drawn, and the guaranteed items go to everybody. Catalog, inventory and saved items fill both, under “Prepare AFK items”. “Target Mayhem rank” is an extra for each guest. Look at it all in peace: nobody gets anything before you press “Start AFK Lobby”.",
    panel("afk-lobby"),
  ),
  step(
    "Items, saved gear and serials",
    `${SAVED}\n\nSerial Converter, Item Validation and Tarv Editor have pages of their own.`,
    panel("serial-bookmarks"),
  ),
  step(
    "Weapons and survival have separate controls",
    "“Infinite Reserve Ammo” keeps your reserves full, but you still reload; with “No Reload” you never do. What keeps you alive is on the next page, God Mode & Action Skills.",
    panel("boost-weapon-tests"),
  ),
  step(
    "Movement, travel and in-game shortcuts",
    "Values of your own reach the game once you press “Apply Now”. Teleport, map travel and saved locations have pages of their own. + QM puts a command into the game's F7 menu, and a few, such as the dash, have a hotkey, too.",
    panel("move-presets"),
  ),
  step(
    "Updates, backups and help",
    "Here you install and update the game's mods. Press “Export Settings Backup” before, and restart Borderlands 4 afterwards. Mobile Pairing has two pictures for your phone: the install QR brings the app onto it, the pairing QR connects it. Help & Report an Issue is in App & Tools, too.",
    "#updatesState",
  ),
  view,
  choices("Choose another guide"),
];

const inClassic: TourStep[] = [
  {
    ...welcome(
      "“Status” asks the game who is there. What acts on it needs its mod, and a character loaded. Catalog, saved items and editor also work without it.",
      "#statusBtn",
    ),
    sdk: true,
    links: [
      { label: "Download latest release (app + .sdkmod)", press: () => openLink(downloadPage) },
      { label: "Open Updates tab (install SDK mod)", press: () => openPanel("updates-main") },
    ],
  },
  step(
    "Bridge & status",
    "This line tells whether the game answers, and whom it sees. If it finds no game, start Borderlands 4 with its mod, load a character, and press “Refresh Status”.",
    "#bridgeSummary",
  ),
  step("Boosting", SCOPE, panel("boost-target")),
  step("Serial Tools", CONVERT, panel("serial-tools-main")),
  step("Hoard Builder", HOARD, "#hoardRun"),
  step("Map Travel", `${MAPS}\n\n${TRAVEL}`, panel("travel-main")),
  step("Player Movement", MOVEMENT, panel("move-presets")),
  step("Quick Menu", SLOTS, panel("qm-slots")),
  { ...step("Updates", LANES, "#updatesState"), sdk: true },
  step("Activity Log", ACTIVITY, panel("activity-log")),
  atToolbar("boosting", "Arrange your layout", ARRANGE),
  choices("What would you like to do now?"),
];

const layoutInWorkspace: TourStep[] = [
  find,
  step(
    "Use the task sidebar",
    "All pages, grouped by what you want to do; the one that you are on is marked. In a narrow window, “Navigation” at the top opens this list.",
    ...NAVIGATION,
  ),
  step(
    "Search for a control",
    "Press Ctrl+K or click into this field, type a word, and press Enter: the page with that control opens. Searching changes nothing in your game.",
    "#appFinderInput",
  ),
  step(
    "Home and Back",
    "“Home” leads to the list of all tasks, “Back” to the page before. What you have done in the game stays done.",
    "#workspaceBackBtn",
    ...NAVIGATION,
  ),
  recipient,
  view,
  {
    ...step(
      "Replay a walkthrough",
      "App → Walkthroughs offers all of them again, whenever you want. The classic layout has one of its own, about arranging panels.",
      "#walkthroughHeaderBtn",
    ),
    on: HOME,
  },
];

const layoutInClassic: TourStep[] = [
  atToolbar(
    "boosting",
    "Layout toolbar",
    "This bar arranges the panels of a tab. With “Panels” you move them freely, “Fixed” keeps them in order, and “Locked” guards them against a slip of the hand. The View menu hides the bar again.",
  ),
  step(
    "Drag, overlap, click to front",
    "Drag a panel by its title to move it, and by an edge to size it. Where two overlap, a click brings one to the front.",
    panel("boost-target"),
  ),
  atToolbar(
    "boosting",
    "Stack panels (center drop)",
    "Drop a panel onto the middle of another one: both share its place, with a tab for each. Click a tab to see its panel.",
  ),
  atToolbar(
    "boosting",
    "Detach a stacked panel",
    "Drag a tab out of its stack, or press “Pop active tab into its own panel”: the panel stands alone again.",
  ),
  atToolbar(
    "boosting",
    "Compact and Reset",
    "“Compact” closes the gaps between the panels, and “Reset layout” brings back the first arrangement of this tab. Neither does anything in your game.",
    ".zorv-layout-toolbar-actions",
  ),
  atToolbar(
    "boosting",
    "Restore hidden panels",
    "A panel without a tick is hidden, not gone. Tick it here, and it is back in its old place.",
    "[data-zorv-panels-menu]",
  ),
  step(
    "View — text size & tabs",
    "“Text size” and “Panel spacing” make the page easier to read. “Main tabs” decides which tabs you see, and in which order; what you hide there keeps its settings.",
    VIEW_MENU,
  ),
];

export const appTour = inLayout(inWorkspace, inClassic);
export const layoutTour = inLayout(layoutInWorkspace, layoutInClassic);
