/** The forms in which `entries/page/layout.ts` says where every panel stands. */

import type { Icon } from "./workspace/icons.ts";

export interface PanelLayout {
  id: string;
  title: string;
  /** Its width, in twelfths of the tab. */
  span: 4 | 6 | 8 | 12;
  /** Its content grows: lists, results, editors. */
  grows: boolean;
  /** The other layout does without it. */
  only?: "workspace" | "classic";
}

/** A page of the task workspace. */
export interface WorkspaceSection {
  id: string;
  label: string;
  /** What the page is called where its label alone would not say enough: in the sidebar, and above it. */
  page?: string;
  /** In the order in which they stand; all panels of the tab when left out. */
  panels?: readonly string[];
}

export interface TabLayout {
  id: string;
  label: string;
  /** "dock": the player may arrange its panels; "shell": it brings a frame of its own; "plain": as it is written. */
  kind: "dock" | "shell" | "plain";
  /** Its button waits for the player to ask for it. */
  hidden?: true;
  /** What players call it otherwise, with "|" between the names: the finder knows them. */
  searchAliases?: string;
  panels: PanelLayout[];
  /** The first one opens when none is asked for. Without any, the tab is one page. */
  sections?: WorkspaceSection[];
  /** What that one page is called, where that is not the tab's label. */
  page?: string;
  /** How its panels follow each other on that one page, where the classic layout has them otherwise. */
  order?: readonly string[];
}

/** A group of the sidebar. */
export interface SidebarGroup {
  label: string;
  icon: Icon;
  /** The tab of each page, with its section behind a colon where the tab has some. */
  pages: readonly string[];
}

export interface PageLayout {
  tabs: readonly TabLayout[];
  sidebar: readonly SidebarGroup[];
  /** Panels that are no tools by themselves. They come first on every page that has them. */
  shared: readonly string[];
}
