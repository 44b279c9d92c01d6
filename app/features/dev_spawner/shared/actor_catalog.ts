/** What `dev_spawner_catalog.json` says of the actors that the game can make. Any member may be missing. */
export interface ActorCatalog {
  /** Where it was taken from. */
  source?: string;
  /** Of that source; the lists may hold another number. */
  actor_count?: number;
  categories?: Record<string, readonly string[]>;
  display_names?: Record<string, string>;
  /** The Example List: actors to begin with, by labels of their own. */
  favorites?: Record<string, string>;
  actor_metadata?: Record<string, ActorMetadata>;
  /** Of interactive objects. */
  spawn_metadata?: Record<string, SpawnMetadata>;
}

/** What is known of an actor from the loot that it drops. */
export interface ActorMetadata {
  reference_display_name?: string;
  display_key?: string;
  is_boss?: boolean;
  is_true_boss?: boolean;
  true_boss_actor?: string;
  parent_actor?: string;
  balance_row?: string;
  dedicated_drop?: Record<string, unknown> | string;
  itempool_lists?: readonly string[] | string;
  ai_path?: string;
  ai_category?: string;
  source_file?: string;
}

export interface SpawnMetadata {
  label?: string;
  source_category?: string;
  browser_category?: string;
  command?: string;
  source?: string;
}
