export type { ActorCatalog, ActorMetadata, SpawnMetadata } from "./actor_catalog.ts";
