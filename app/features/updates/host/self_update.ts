import type { UpdateState } from "../shared/update_state.ts";
import { autoUpdaterGate, packagedLoadFailure } from "./updater_availability.ts";

interface SelfUpdate {
  latestUpdateState(): UpdateState;
  /** Sets the updater up, once; tells whether there is one. */
  configureAutoUpdater(): boolean;
}

export function createSelfUpdate(packaged: boolean, changed: (state: UpdateState) => void): SelfUpdate {
  let state: UpdateState = {
    status: "idle",
    message: "No update check has run yet.",
    updateInfo: null,
    progress: null,
    error: "",
  };
  let configured = false;

  const updateState = (patch: Partial<UpdateState>): void => {
    state = { ...state, ...patch };
    changed(state);
  };

  return {
    latestUpdateState: () => state,
    configureAutoUpdater() {
      if (configured) return false;
      configured = true;
      const gate = autoUpdaterGate(packaged);
      const { enabled: _, ...patch } = gate.enabled
        ? packagedLoadFailure(new Error("this version has no updater yet. Install new versions by hand."))
        : gate;
      updateState(patch);
      return false;
    },
  };
}

/** What a smoke run tells of the updater. Linux may do without one. */
export function probeUpdater(selfUpdate: SelfUpdate, packaged: boolean, platform: NodeJS.Platform) {
  const gate = autoUpdaterGate(packaged);
  if (!gate.enabled) return { ok: true, packaged, enabled: false, message: gate.message };
  const enabled = selfUpdate.configureAutoUpdater();
  const { message, error } = selfUpdate.latestUpdateState();
  return { ok: enabled || platform === "linux", packaged, enabled, message, error };
}
