/** Where the user is in the task workspace, and the way back. */

import type { WorkspaceSection } from "../page_layout.ts";
import { groups, sections, type WorkspaceGroup, type WorkspaceRoute } from "./routes.ts";

export interface Place {
  tab: string;
  /** Empty in a tab without sections. */
  section: string;
}

const LONGEST_HISTORY = 60;

/** The section that is meant, or else the tab's first; none in a tab without sections. */
export const sectionOf = (tab: string, id?: string): WorkspaceSection | undefined =>
  sections[tab]?.find((section) => section.id === id) ?? sections[tab]?.[0];

export const placeOf = (tab: string, section?: string): Place => ({
  tab,
  section: sectionOf(tab, section)?.id ?? "",
});

export const HOME: Place = { tab: "boosting", section: "overview" };

export const isSame = (one: Place, other: Place): boolean =>
  one.tab === other.tab && one.section === other.section;

/** The page of the sidebar for a place, and its group; Home and "All Controls" have none. */
export function routeTo(place: Place): { group?: WorkspaceGroup; route?: WorkspaceRoute } {
  for (const group of groups) {
    const route = group.routes.find(({ tab, section }) => isSame(placeOf(tab, section), place));
    if (route) return { group, route };
  }
  return {};
}

/** The group that is open while the user is there: a tab's own, where the place has no page of its own. */
export const groupOf = (place: Place): WorkspaceGroup | undefined =>
  routeTo(place).group ??
  (place.tab === HOME.tab
    ? undefined
    : groups.find(({ routes }) => routes.some(({ tab }) => tab === place.tab)));

/** The section that has the panel; the tab's first where none has it, or several. */
export function sectionWith(tab: string, panel: string): WorkspaceSection | undefined {
  const [only, another] = sections[tab]?.filter(({ panels }) => panels?.includes(panel)) ?? [];
  return only && !another ? only : sections[tab]?.[0];
}

export function createHistory(start: Place) {
  let current = start;
  let earlier: Place[] = [];
  return {
    current: () => current,
    canGoBack: () => earlier.length > 0,
    /** False when the user is there already. */
    arriveAt(place: Place): boolean {
      if (isSame(place, current)) return false;
      earlier = [...earlier, current].slice(-LONGEST_HISTORY);
      current = place;
      return true;
    },
    /** The place before this one becomes the current one: the way leads backwards alone. */
    goBack(): Place | undefined {
      const last = earlier.pop();
      if (last) current = last;
      return last;
    },
  };
}
