/** The actors that there are, with the player's favorites among them: for the spawner, and for whoever plans with them. */

import { heldFavorites } from "../../../page/kept/favorites.ts";
import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { FavoriteNotes } from "../../../shared/profile_stores.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { ActorCatalog } from "../shared/actor_catalog.ts";
import { type ActorIndex, readActorCatalog } from "../shared/actor_index.ts";

export const actorState = stateSlice({
  /** Null until it could be read. */
  devSpawnerCatalog: null as ActorCatalog | null,
  /** Why it could not; empty while it can, or is on its way. */
  devSpawnerCatalogProblem: "",
  devSpawnerMyFavorites: {} as Readonly<Record<string, FavoriteNotes>>,
  /** Why they could not be read. */
  devSpawnerMyFavoritesProblem: "",
});

let indexWith = readActorCatalog({});
let index = indexWith({});

const listeners = createListeners<"actors">();

/** After each change of the catalog or of the favorites. */
export const onActorsChanged = (draw: () => void) => listeners.on("actors", draw);

function renew(): void {
  index = indexWith(actorState.devSpawnerMyFavorites);
  listeners.tell("actors");
}

/** All that is known by now; before anything is, empty lists. */
export const devActors = (): ActorIndex => index;

export const myFavorites = heldFavorites<FavoriteNotes>({
  name: "My Favorites",
  load: () => zorv.loadDevSpawnerFavorites(),
  save: (file) => zorv.saveDevSpawnerFavorites(file),
  show(devSpawnerMyFavorites, devSpawnerMyFavoritesProblem) {
    Object.assign(actorState, { devSpawnerMyFavorites, devSpawnerMyFavoritesProblem });
    renew();
  },
});

/** The first search reads all that is known of each actor. It is done in parts, while the player looks around. */
const AT_ONCE = 300;

function prepareSearch(from = 0): void {
  const actors = index.devAllKnownActors().slice(from, from + AT_ONCE);
  if (!actors.length) return;
  index.devFindActors(actors, "prepared");
  requestIdleCallback(() => prepareSearch(from + AT_ONCE));
}

async function load(): Promise<void> {
  const { ok, data, message } = await zorv
    .readDevSpawnerCatalog()
    .catch((error) => ({ ok: false, data: undefined, message: messageOf(error) }));
  const catalog = ok ? ((data ?? {}) as ActorCatalog) : null;
  actorState.devSpawnerCatalog = catalog;
  actorState.devSpawnerCatalogProblem = ok ? "" : `Dev Spawner catalog failed to load: ${message}`;
  if (catalog) indexWith = readActorCatalog(catalog);
  renew();
  if (catalog) prepareSearch();
}

const loadOnce = sharedRun(load);

/** Reads the catalog, unless that has been done. When it can't be read, the next call tries again. */
export async function loadDevSpawnerCatalog(): Promise<void> {
  if (!actorState.devSpawnerCatalog) await loadOnce();
}
