/** What the host and the script that it places into the page say to each other. */

/** The function through which the page speaks; the browser shows it to every frame. */
export const TO_HOST = "zorvToHost";
/** The function that the host calls in the page. */
export const TO_PAGE = "zorvToPage";

export interface PageSetup {
  /** What the page calls its way to the host. */
  api: string;
  origin: string;
  methods: readonly string[];
  subscriptions: readonly string[];
}

/** [window left, top, width, height]. */
export type PlacementReport = [number, number, number, number];

export type FromPage =
  /** Every script that came with the page has run. */
  | { loaded: true }
  | { call: string; id: number; args: unknown[] }
  | { placement: PlacementReport }
  | { files: number };

export type ToPage =
  | { id: number; reply: unknown }
  /** See `PackedReply`. */
  | { id: number; packed: string }
  | { id: number; error: string }
  | { notification: string; payload: unknown }
  | { files: number; paths: string[] };
