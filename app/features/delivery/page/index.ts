import type { PageFeature } from "../../../page/page_feature.ts";
import { wireBoostSerial } from "./boost_serial.ts";
import { itemLevelLimits } from "./delivery_fields.ts";
import { deliveryJob, deliveryProgress } from "./delivery_progress.ts";
import { orderOutcomes } from "./orders.ts";

export { serialDeliveryRows } from "../shared/delivery_rows.ts";
export { fillBoostSerials } from "./boost_serial.ts";
export { warnBeside } from "./code_warning.ts";
export { deliver, pinnedDelivery, serialActionByMode } from "./delivery.ts";
export { readCopies, readDeliveryFields } from "./delivery_fields.ts";

export const delivery: PageFeature = {
  name: "delivery",
  wire: wireBoostSerial,
  statusViews: [itemLevelLimits, orderOutcomes, deliveryProgress],
  jobs: [deliveryJob],
};
