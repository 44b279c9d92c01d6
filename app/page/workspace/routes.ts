/** What the sidebar and Home list, and the panels that several pages share. */

import type { PageLayout, WorkspaceSection } from "../page_layout.ts";
import type { Icon } from "./icons.ts";

export interface WorkspaceRoute {
  tab: string;
  label: string;
  /** Left out where the tab has no sections, or the first one is meant. */
  section?: string;
}

export interface WorkspaceGroup {
  label: string;
  icon: Icon;
  routes: readonly WorkspaceRoute[];
}

export const route = (label: string, tab: string, section?: string): WorkspaceRoute => ({
  tab,
  label,
  ...(section && { section }),
});

/** By tab. */
export const sections: Record<string, readonly WorkspaceSection[]> = {};

export const groups: WorkspaceGroup[] = [];

/** Before anything else here is asked. */
export function takeLayout({ tabs, sidebar }: PageLayout): void {
  for (const { id, sections: own } of tabs) if (own) sections[id] = own;
  const routeOf = (page: string): WorkspaceRoute => {
    const [tab = "", id] = page.split(":");
    const shown = sections[tab]?.find((section) => section.id === id) ?? tabs.find((one) => one.id === tab);
    return route(shown?.page ?? shown?.label ?? page, tab, id);
  };
  groups.push(...sidebar.map(({ pages, ...group }) => ({ ...group, routes: pages.map(routeOf) })));
}

/** Panels that their tab's sections share, and where each is shown. */
const shared: Readonly<Record<string, (section: string) => boolean>> = {
  "boost-target": (section) => section === "players" || section === "all",
  "boost-scope": (section) => ["levels", "currency", "capacity", "all"].includes(section),
  "boost-result": (section) => section !== "overview" && section !== "afk",
  "move-target": (section) => section === "movement" || section === "all",
};

export const isShared = (panel: string): boolean => Object.hasOwn(shared, panel);

export const isShownIn = ({ id, panels }: WorkspaceSection, panel: string): boolean =>
  shared[panel]?.(id) ?? (!panels || panels.includes(panel));

/**
 * Commands for players answer in one pane, which belongs to the first tab. It goes along to the pages of other tabs
 * that send some.
 */
export const ANSWERS = "boost-result";
const answeredPlaces: ReadonlySet<string> = new Set([
  "combat-vehicle:chaos",
  "combat-vehicle:combat",
  "combat-vehicle:all",
  "map-travel:reveal",
  "map-travel:all",
]);

export const needsAnswers = (tab: string, section: string): boolean =>
  answeredPlaces.has(`${tab}:${section}`);
