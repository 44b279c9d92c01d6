/** Long work on missions runs in the game, as a job that moves one step for each request. Its mod writes these. */

export interface MissionEntry {
  /** The game's own name for it, such as "Mission_Main_Beach". */
  name: string;
  title?: string;
  state?: string | null;
  category?: string;
  /** Why it can't be run. */
  blocked_reason?: string;
  /** To run it takes back what the host has completed. */
  resets_host_completion?: boolean;
  /** Left out when a whole category is run. */
  excluded?: boolean;
}

/** Every field may be missing, and a changed mod may send anything in it: read it with `loose_values.ts`. */
export interface MissionJob {
  ok?: boolean;
  /** Without one, the record tells of no job. */
  id?: string;
  /** A job moves only while it is "running"; "idle" says that there is none. */
  state?: string;
  message?: string;
  /**
   * Where the message is the page's own, since the game has said nothing: true when the command went out, so that nobody
   * knows whether it has run.
   */
  unanswered?: boolean;
  /** The game's mod is older than the command: it would say the same again. */
  isUnknown?: boolean;
  closed?: boolean;
  phase?: string;
  dynamic?: boolean;
  operation_scope?: string;
  pending?: MissionEntry[];
  excluded?: unknown[];
  deferred?: { title?: string; reason?: string; blocking_players?: string[] }[];
  remaining_completed?: { title?: string }[];
  total?: number;
  index?: number;
  verified_count?: number;
  unit?: string;
  /** While the job still has to give the players back their place or their movement. */
  completion_context?: { placement?: { stop_state?: unknown } };
  /** Of an objective: it moves by steps; one without it runs by itself. */
  coordinated?: boolean;
  /** Of an objective: the name of its mission. */
  mission?: string;
  restart_supported?: boolean;
  replay_supported?: boolean;
}
