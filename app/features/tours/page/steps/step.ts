import { workspaceEnabled } from "../../../../page/workspace/workspace.ts";

/** Leads out of the tour, or to another one. */
type TourLink = { label: string } & ({ press(): unknown } | { tour: string });

export interface TourStep {
  /** Downloaded words may take the place of these two. */
  title: string;
  /** What the player gains by it; what a control does, it says itself. */
  body: string;
  /** Find what the step is about. Of several, the first one counts that can be seen. */
  at: readonly string[];
  /** Finds where that is, if it stands in several places, or comes into being there. */
  on?: string;
  links?: readonly TourLink[];
  /** Takes away what the player has left there, and what would be in his way now. */
  prepare?(): void;
  /** Finds what the player is to click: then the tour goes on by itself. */
  click?: string;
  /** Finds the line below it that answers the click: the tour goes on once that tells of a success. */
  answer?: string;
  /** The player has what it leads to: the tour goes on by itself, or begins behind it. */
  isDone?(): boolean;
  /** Says whether the game is ready for the application. */
  sdk?: true;
  /** Offers the other tours. */
  type?: "choices";
}

export interface Tour {
  label: string;
  /** For the activity log. */
  started: string;
  steps: TourStep[];
  /** For who is new here: whoever comes to its end has seen enough, and goes on from Home. */
  isIntroduction?: true;
}

export const step = (title: string, body: string, ...at: string[]): TourStep => ({ title, body, at });

export const panel = (name: string): string => `[data-zorv-panel="${name}"]`;

/** Both layouts have the same tools, and not the same ways to them. */
export const inLayout = <Thing>(workspace: Thing, classic: Thing): Thing =>
  workspaceEnabled ? workspace : classic;

export const VIEW_MENU = "[data-zorv-view-menu-body]";

/** The bar above the panels of a tab, or a part of it. */
export const atToolbar = (
  tab: string,
  title: string,
  body: string,
  part = ".zorv-layout-toolbar",
): TourStep => ({
  ...step(title, body, `#tab-${tab} ${part}`),
  on: `#tab-${tab}`,
});
