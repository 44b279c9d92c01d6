import { downloadPage } from "../../../../../publisher.json";
import { openLink } from "../../../../page/header/links.ts";
import { openPanel } from "../../../../page/reveal.ts";
import { atToolbar, inLayout, panel, step, type TourStep, VIEW_MENU } from "./step.ts";

const NAVIGATION = ["#workspaceNavigation", "#workspaceMenuBtn"];

const WELCOME = [
  "Welcome to Brassfern",
  "Items, levels and travel for you and your friends, while you play. This tour changes nothing in your game.",
] as const;

const UPDATES =
  "A new version of the game can break its mods. Here you see it first, and mend it with one button.";

const GUIDES = "All of them stay in App → Walkthroughs, for the day when you need one.";

const find = step(
  "Find your next task",
  "Every tool is on one of these cards. Quicker still: press Ctrl+K and type what you want.",
  ".workspace-home-grid",
);

const recipient: TourStep = {
  ...step(
    "Choose the recipient beside the action",
    "Levels and boosts go to whoever is chosen here: you, a friend, or the whole party.",
    panel("boost-scope"),
  ),
  on: panel("boost-levels"),
};

/** In the task workspace. */
const HOME = panel("boost-essentials");

const view: TourStep = {
  ...step(
    "Text size, language and appearance",
    "Make it readable from across the room, in your language. With the classic layout, you arrange the panels yourself.",
    VIEW_MENU,
  ),
  on: HOME,
};

const inWorkspace: TourStep[] = [
  step(...WELCOME, ".home > .head"),
  find,
  step(
    "Connection and players",
    "As soon as Borderlands 4 runs and a character is loaded, your party appears here. What needs the game waits until then.",
    panel("boost-target"),
  ),
  recipient,
  step(
    "Mayhem unlocks and UVH",
    "Friends can join your difficulty right away, without the climb. Nobody loses a rank already reached.",
    panel("boost-uvh"),
  ),
  step(
    "Prepare items before starting AFK",
    "Choose the gifts once, and every friend who joins gets them, even while you sleep.",
    panel("afk-lobby"),
  ),
  step(
    "Items, saved gear and serials",
    "What you save here stays: send it to any character, again and again, or share it with others.",
    panel("serial-bookmarks"),
  ),
  step(
    "Weapons and survival have separate controls",
    "Shoot without ever running dry. What keeps you alive is on the next page, God Mode & Action Skills.",
    panel("boost-weapon-tests"),
  ),
  step(
    "Movement, travel and in-game shortcuts",
    "Run, jump and fly as you like. What you use often goes into the game's own F7 menu with + QM.",
    panel("move-presets"),
  ),
  step("Updates, backups and help", UPDATES, "#updatesState"),
  view,
  { ...step("Choose another guide", GUIDES), type: "choices" },
];

const inClassic: TourStep[] = [
  {
    ...step(...WELCOME, "#statusBtn"),
    sdk: true,
    links: [
      { label: "Download latest release (app + .sdkmod)", press: () => openLink(downloadPage) },
      { label: "Open Updates tab (install SDK mod)", press: () => openPanel("updates-main") },
    ],
  },
  step(
    "Bridge & status",
    "Something did not arrive? This line tells whether the game answers, and whom it sees.",
    "#bridgeSummary",
  ),
  step(
    "Boosting",
    "First choose who gets it, then boost: levels, money, loot. Nobody else is touched.",
    panel("boost-target"),
  ),
  step(
    "Serial Tools",
    "A friend has sent you an item as a code? Here you see what it is before you use it.",
    panel("serial-tools-main"),
  ),
  step("Hoard Builder", "Build your own waves of enemies, and fight them with your party.", "#hoardRun"),
  step("Map Travel", "Be anywhere in seconds, and keep the places that you like.", panel("travel-main")),
  step(
    "Player Movement",
    "Run, jump and glide as you like. Save what feels right, and it is back the next time.",
    panel("move-presets"),
  ),
  step(
    "Quick Menu",
    "Your favorite commands inside the game: press F7, and you need no second screen.",
    panel("qm-slots"),
  ),
  { ...step("Updates", UPDATES, "#updatesState"), sdk: true },
  step(
    "Activity Log",
    "All that you asked of the game, and its answers. It helps whoever helps you.",
    panel("activity-log"),
  ),
  atToolbar(
    "boosting",
    "Arrange your layout",
    "Put what you use most to the top, and hide the rest. Each tab remembers its own arrangement.",
  ),
  { ...step("What would you like to do now?", GUIDES), type: "choices" },
];

const layoutInWorkspace: TourStep[] = [
  find,
  step(
    "Use the task sidebar",
    "Every tool, sorted by what you want to do. The golden mark shows where you are.",
    ...NAVIGATION,
  ),
  step(
    "Search for a control",
    "The quickest way anywhere: Ctrl+K, a word, Enter. Searching never changes your game.",
    "#appFinderInput",
  ),
  step(
    "Home and Back",
    "Lost your way? Back returns to the page before. What you did in the game stays done.",
    "#workspaceBackBtn",
    ...NAVIGATION,
  ),
  recipient,
  view,
  { ...step("Replay a walkthrough", GUIDES, "#walkthroughHeaderBtn"), on: HOME },
];

const layoutInClassic: TourStep[] = [
  atToolbar(
    "boosting",
    "Layout toolbar",
    "With it, a tab becomes your own. View → Layout toolbar puts it away once you are done.",
  ),
  step(
    "Drag, overlap, click to front",
    "Pull a panel by its title to where you look first. Where two overlap, a click brings one to the front.",
    panel("boost-target"),
  ),
  atToolbar(
    "boosting",
    "Stack panels (center drop)",
    "Short of room? Drop a panel onto the middle of another one: both share its place, with a tab each.",
  ),
  atToolbar(
    "boosting",
    "Detach a stacked panel",
    "Pull its tab out of the stack, and the panel stands alone again.",
  ),
  atToolbar(
    "boosting",
    "Compact and Reset",
    "Nothing can go wrong: gaps close with one click, and the first arrangement comes back with another.",
    ".zorv-layout-toolbar-actions",
  ),
  atToolbar(
    "boosting",
    "Restore hidden panels",
    "What you hide is not gone: a tick here brings it back to its old place.",
    "[data-zorv-panels-menu]",
  ),
  step(
    "View — text size & tabs",
    "Larger text, and only the tabs that you use, in your own order.",
    VIEW_MENU,
  ),
];

export const appTour = inLayout(inWorkspace, inClassic);
export const layoutTour = inLayout(layoutInWorkspace, layoutInClassic);
