import type { VehicleCatalogEntry } from "../../app/shared/bridge.ts";
import type { Feature } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const PRESETS = ["boost", "crawl", "floaty", "orbit", "heavy", "drift"];

const vehicle = (
  id: string,
  label: string,
  more: Partial<VehicleCatalogEntry> = {},
): VehicleCatalogEntry => ({
  id,
  label,
  category: "hover",
  unlock: "",
  verified: true,
  unreleased: false,
  ...more,
});

const CATALOG = [
  vehicle("runner_basic", "Runner"),
  vehicle("runner_heavy", "Heavy Runner", { unlock: "Story 12" }),
  vehicle("runner_racer", "Racer", { unlock: "Race League" }),
  vehicle("barge_cargo", "Cargo Barge", { category: "barge", verified: false }),
  vehicle("walker_test", "Test Walker", { category: "", verified: false, unreleased: true }),
];

const lists = { catalog: CATALOG, presets: PRESETS };

const start = () => ({
  /** By player's name. */
  vehicle_presets: new Map<string, string>(),
  vehicles: new Map<string, string>(),
});

type State = PartyState & ReturnType<typeof start>;

export const vehicles = {
  start,

  status: () => ({ vehicle_catalog: CATALOG, vehicle_presets: PRESETS }),

  actions: {
    vehicle_catalog: () => ({ message: `${CATALOG.length} vehicle(s) known.`, ...lists }),

    vehicle_preset_apply(state, { vehicle_preset, scope }) {
      const preset = PRESETS.find((name) => name === vehicle_preset);
      if (!preset) throw new Error(`There is no vehicle preset "${vehicle_preset}".`);
      const names = playersIn(state, scope).map(({ name }) => name);
      for (const name of names) state.vehicle_presets.set(name, preset);
      return { message: `${preset} is on for ${names.join(", ")}.`, ...lists };
    },

    vehicle_spawn(state, { vehicle_id, scope }) {
      const chosen = CATALOG.find(({ id }) => id === vehicle_id);
      if (!chosen) throw new Error("Choose a vehicle first.");
      const names = playersIn(state, scope).map(({ name }) => name);
      for (const name of names) state.vehicles.set(name, chosen.id);
      return { message: `${chosen.label} spawned for ${names.join(", ")}.`, ...lists };
    },
  },
} satisfies Feature<State>;
