import { type ActionButton, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { titleCase } from "../../../page/actions/action_label.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { VehicleCatalogEntry } from "../../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

const { vehiclePresetSelect, vehicleScope, vehicleCatalogSelect } = elementGroup({
  vehiclePresetSelect: "select",
  vehicleScope: "select",
  vehicleCatalogSelect: "select",
});

export const vehicleLists: StatusView = {
  name: "vehicles",
  part: ({ vehicle_catalog, vehicle_presets }) => [vehicle_catalog, vehicle_presets],
  show: ({ vehicle_catalog, vehicle_presets }) => drawVehicles(vehicle_catalog, vehicle_presets),
};

/** By the player himself. Some maps don't have it. */
let chosen = "";

/** What is no list says nothing new of it. */
function drawVehicles(catalog: unknown, presets: unknown): void {
  if (Array.isArray(presets)) {
    const names = presets.map((preset) => textOf(preset)).filter(Boolean);
    setRows(
      vehiclePresetSelect,
      names.map((name) => ({ value: name, text: titleCase(name) })),
    );
  }
  if (Array.isArray(catalog)) {
    const rows = recordsOf(catalog).map((vehicle) => ({
      value: textOf(vehicle.id),
      text: describeVehicle(vehicle),
      // Beside the game's names, these are words of the page.
      isOurs: Boolean(vehicle.verified || vehicle.unreleased || !textOf(vehicle.category)),
    }));
    setRows(vehicleCatalogSelect, rows);
    if (chosen) vehicleCatalogSelect.value = chosen;
  }
}

export const describeVehicle = ({
  id,
  label,
  category,
  unlock,
  verified,
  unreleased,
}: Partial<VehicleCatalogEntry>): string =>
  [
    textOf(label, id),
    `(${textOf(category) || "vehicle"})`,
    textOf(unlock) && `[${textOf(unlock)}]`,
    verified && "verified",
    unreleased && "unreleased",
  ]
    .filter(Boolean)
    .join(" ");

function showReply(reply: unknown): void {
  const { catalog, presets } = recordOf(reply);
  drawVehicles(catalog, presets);
}

const common = { waitMs: 20_000, show: showReply };

const buttons: readonly ActionButton[] = [
  {
    ...common,
    button: "#vehiclePresetApplyBtn",
    action: "vehicle_preset_apply",
    payload: () => ({
      vehicle_preset: getValue(vehiclePresetSelect) || "boost",
      scope: getValue(vehicleScope),
    }),
  },
  {
    ...common,
    button: "#vehicleSpawnBtn",
    action: "vehicle_spawn",
    payload: () => ({ vehicle_id: getValue(vehicleCatalogSelect), scope: getValue(vehicleScope) }),
  },
  { ...common, button: "#vehicleCatalogRefreshBtn", action: "vehicle_catalog" },
];

export function wireVehicles(): void {
  wireActionButtons(buttons);
  vehicleCatalogSelect.addEventListener("change", () => {
    chosen = vehicleCatalogSelect.value;
  });
}
