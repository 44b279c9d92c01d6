import type { GameJob, StatusView } from "./game/status_views.ts";

/** What a feature brings into the page; `entries/page/sequence.ts` names them all. */
export interface PageFeature {
  /** Names it in warnings. */
  name: string;
  /** Binds its controls; they answer before the first data comes. */
  wire(): void;
  /** Brings back what the user has saved, before the first status is read. */
  load?(): Promise<unknown>;
  /** Hear of each status that is read. */
  statusViews?: readonly StatusView[];
  /** Those that take their time, in the order in which players wait for them. */
  jobs?: readonly GameJob[];
}
