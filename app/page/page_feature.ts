import type { StatusView, WatchedJob } from "./status_views.ts";

/** What a feature brings into the page; `sequence.ts` names them all. */
export interface PageFeature {
  /** Names it in warnings. */
  name: string;
  /** Binds its controls; they answer before the first data comes. */
  wire(): void;
  /** Brings back what the user has saved, before the first status is read. */
  load?(): Promise<unknown>;
  /** Hear of each status that is read. */
  statusViews?: readonly StatusView[];
  /** Make the page read the status more often. */
  watchedJobs?: readonly WatchedJob[];
}
