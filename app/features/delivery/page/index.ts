import type { PageFeature } from "../../../page/page_feature.ts";
import { wireBoostSerial } from "./boost_serial.ts";
import { itemLevelLimits } from "./delivery_fields.ts";

export { fillBoostSerials } from "./boost_serial.ts";
export { deliverAndTell } from "./delivery.ts";
export { readDeliveryFields } from "./delivery_fields.ts";

export const delivery: PageFeature = {
  name: "delivery",
  wire: wireBoostSerial,
  statusViews: [itemLevelLimits],
};
