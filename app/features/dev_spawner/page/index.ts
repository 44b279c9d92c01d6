export { actorState, devActors, loadDevSpawnerCatalog, onActorsChanged } from "./actors.ts";
