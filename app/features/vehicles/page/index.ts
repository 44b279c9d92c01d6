import type { PageFeature } from "../../../page/page_feature.ts";
import { vehicleLists, wireVehicles } from "./vehicles.ts";

export const vehicles: PageFeature = { name: "vehicles", wire: wireVehicles, statusViews: [vehicleLists] };
