/**
 * All that the finder knows, read from the page itself, so that it never lists what is not there. Everything has its
 * English name here, whatever language the page speaks.
 */

import { oneLine } from "../../shared/one_line.ts";
import { originalText } from "../language/page_translator.ts";
import { tabOf } from "../reveal.ts";
import { placeOf, routeTo, sectionOf, sectionWith } from "../workspace/navigation.ts";
import { openPage, workspaceEnabled } from "../workspace/workspace.ts";
import { pointOut } from "./point_out.ts";
import type { Findable } from "./score.ts";

export interface FinderEntry extends Findable {
  /** What the guests of a lobby get: whoever looks for cash means his own first. */
  isForGuests?: boolean;
  /** Leads there and presses nothing. The name is the one that the user reads and hears. */
  open(name: string): void;
}

/** Every field has a label. What it shows while it is empty are examples, and none of its names. */
const CONTROLS = ":is(.tab-panel, .app-header) :is(button, label, summary, h3, h4, [aria-label])";

const PASSED_OVER = [
  // The pages that these lead to, and the toggles that these belong to, are listed themselves.
  "[data-workspace-tab], [data-open-panel], .workspace-home-grid *, [data-farming-feature]",
  // What is one of a list, or narrows it, and names.
  "[data-chooses], [data-inv-category], [data-i18n-skip]",
  // "Walkthroughs" offers all of them.
  "[data-tour]:not([data-tour=''])",
  // Its button is there only while the game lacks the mod; the one that always is there is listed.
  ".lacks-mod *",
  // Of the header: the finder itself, titles above one control each, and what its App menu has too.
  ".app-finder *, .app-header h3, .workspace-menu-button, .workspace-app-menu > summary",
  ".header-main-actions > .opacity",
].join();

/** Inside a control, they say what it is set to or have names of their own. */
const NOT_ITS_NAME = "input, select, textarea, button, output, small, .quiet, .line";

/** They say nothing without what stands around them. */
const VAGUE = new Set([
  "on",
  "off",
  "enable",
  "disable",
  "apply",
  "reset",
  "refresh",
  "send",
  "drop",
  "delete",
  "remove",
  "undo",
  "level",
  "speed",
  "enemies",
  "apply to",
  "copy",
  "edit",
  "save",
  "cancel",
  "close",
  "clear",
  "+ qm",
  "+qm",
  "+",
  "−",
  "–",
  "-",
  "a−",
  "a+",
]);

const isVague = (title: string): boolean => VAGUE.has(title.toLowerCase());

const LONGEST_TITLE = 120;

const textOf = (node: Node | null | undefined): string => (node ? oneLine(originalText(node)) : "");

function ownText(node: Node): string {
  if (!(node instanceof Element)) return originalText(node);
  return Array.from(node.childNodes, (child) =>
    child instanceof Element && child.matches(NOT_ITS_NAME) ? "" : ownText(child),
  ).join("");
}

const labelOf = (element: Element): string => textOf(element.getAttributeNode("aria-label"));

const titleOf = (control: Element): string => labelOf(control) || oneLine(ownText(control));

/** What players call it otherwise. */
const aliasesOf = (element: HTMLElement | null | undefined): string[] =>
  element?.dataset.searchAliases?.split("|") ?? [];

function pages(): FinderEntry[] {
  const panels = document.querySelectorAll<HTMLElement>("[data-zorv-panel]");
  const aliases = new Map(Array.from(panels, (panel) => [panel.dataset.zorvPanel, aliasesOf(panel)]));
  const buttons = document.querySelectorAll<HTMLElement>("#workspaceNavigation [data-workspace-tab]");
  return Array.from(buttons, (button) => {
    const { workspaceTab: tab = "", workspaceSection } = button.dataset;
    const title = textOf(button);
    const place = document.getElementById(`tab-${tab}`);
    return {
      title,
      hint: textOf(button.closest("details")?.querySelector("summary")),
      tab,
      // What a tab is called is true of none of its pages in particular.
      aliases: sectionOf(tab, workspaceSection)?.panels?.flatMap((panel) => aliases.get(panel) ?? []) ?? [
        ...aliasesOf(place),
        // The panel of the same name is listed with its page alone.
        ...aliasesOf(place?.querySelector<HTMLElement>(`[data-zorv-title="${title}"]`)),
      ],
      open: () => openPage(tab, workspaceSection),
    };
  });
}

function tabs(): FinderEntry[] {
  return Array.from(document.querySelectorAll<HTMLElement>(".tab-bar [data-tab]"), (button) => {
    const { tab = "" } = button.dataset;
    const place = document.getElementById(`tab-${tab}`);
    return {
      title: textOf(button).replace(/^★\s*/, "") || tab,
      hint: button.matches("[hidden], .zorv-nav-tab-hidden") ? "Tab (hidden)" : "Tab",
      tab,
      aliases: aliasesOf(place),
      open: (name) => pointOut(place, name),
    };
  });
}

const shownName = (panel: Element): string => textOf(panel.querySelector("h2"));

function panels(): FinderEntry[] {
  const found: FinderEntry[] = [];
  for (const panel of document.querySelectorAll<HTMLElement>(".tab-panel [data-zorv-panel]:not([hidden])")) {
    const { zorvPanel: id = "", zorvTitle } = panel.dataset;
    const tab = tabOf(panel) ?? "";
    const place = panel.closest(".tab-panel");
    const page = workspaceEnabled ? pageWith(tab, id) : place && labelOf(place);
    const title = shownName(panel);
    // Under that name the page itself is listed.
    if ((workspaceEnabled && page === zorvTitle) || isVague(title)) continue;
    found.push({
      title,
      hint: page ?? "",
      tab,
      aliases: aliasesOf(panel),
      open: (name) => pointOut(panel, name),
    });
  }
  return found;
}

function pageWith(tab: string, panel: string): string | undefined {
  const section = sectionWith(tab, panel);
  return routeTo(placeOf(tab, section?.id)).route?.label ?? section?.label;
}

let ownControls: readonly HTMLElement[] = [];

/**
 * Takes what the page has once everything is bound. What comes later are the rows of its lists: items, enemies, players.
 * They are no features, there may be many, and the finder would know only those whose page has been open.
 */
export function noteControls(): void {
  ownControls = [...document.querySelectorAll<HTMLElement>(CONTROLS)];
}

function controls(): FinderEntry[] {
  const found = new Map<string, FinderEntry>();
  for (const control of ownControls) {
    const place = control.closest<HTMLElement>(".tab-panel, .app-header");
    if (!place || control.matches(PASSED_OVER)) continue;
    const tab = tabOf(place) ?? "";
    const panel = control.closest<HTMLElement>("[data-zorv-panel]");
    const title = titleOf(control);
    const key = `${tab}:${panel?.dataset.zorvPanel ?? ""}:${title.toLowerCase()}`;
    if (panel?.hidden || !title || title.length > LONGEST_TITLE) continue;
    if (isVague(title) || found.has(key)) continue;
    found.set(key, {
      title,
      hint: (panel && shownName(panel)) || labelOf(place) || "App",
      tab,
      aliases: aliasesOf(control),
      isForGuests: control.closest("#afkForm") !== null,
      // What is drawn anew with each status may have gone since.
      open: (name) => pointOut(control.isConnected ? control : (panel ?? place), name),
    });
  }
  return [...found.values()];
}

export const collectAppFinderEntries = (): FinderEntry[] => [
  ...(workspaceEnabled ? pages() : tabs()),
  ...panels(),
  ...controls(),
];
