import { workspaceEnabled } from "../../../../page/workspace/workspace.ts";

interface TourLink {
  label: string;
  press(): unknown;
}

export interface TourStep {
  /** Downloaded words may take the place of these two. */
  title: string;
  /** The controls there by their names: what they do, what they need, what can't be undone. Empty lines part it. */
  body: string;
  /** Find what the step is about. Of several, the first one counts that can be seen. */
  at: readonly string[];
  /** Finds where that is, if it stands in several places, or comes into being there. */
  on?: string;
  /** Opens what is there only once the player has chosen something, and closes it after the step. */
  preview?: (isShown: boolean) => void;
  links?: readonly TourLink[];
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
