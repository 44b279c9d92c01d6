/** What the sidebar and Home list, and what stands on each page. */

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

/** By tab. */
export const sections: Record<string, readonly WorkspaceSection[]> = {};

export const groups: WorkspaceGroup[] = [];

/** How the panels of each tab follow each other. */
const orders: Record<string, readonly string[]> = {};

const shared = new Set<string>();

/** Before anything else here is asked. */
export function takeLayout(layout: PageLayout): void {
  for (const { id, sections: own, order } of layout.tabs) {
    if (own) sections[id] = own;
    orders[id] = order ?? own?.flatMap(({ panels = [] }) => panels) ?? [];
  }
  const routeOf = (page: string): WorkspaceRoute => {
    const [tab = "", id] = page.split(":");
    const shown = sections[tab]?.find((one) => one.id === id) ?? layout.tabs.find((one) => one.id === tab);
    return { tab, label: shown?.page ?? shown?.label ?? page, ...(id && { section: id }) };
  };
  groups.push(...layout.sidebar.map(({ pages, ...group }) => ({ ...group, routes: pages.map(routeOf) })));
  for (const panel of layout.shared) shared.add(panel);
}

export const isShared = (panel: string): boolean => shared.has(panel);

/** What pages share comes first. */
export const rankIn = (tab: string, panel: string): number =>
  isShared(panel) ? -1 : (orders[tab]?.indexOf(panel) ?? -1);

export const isShownIn = ({ panels }: WorkspaceSection, panel: string): boolean =>
  !panels || panels.includes(panel);
