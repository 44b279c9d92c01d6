import "../features/dev_spawner/shared/dev_spawner_favorites.ts";
import "../features/failure_reporting/shared/failure_reporting.ts";
import "../features/inventory/shared/inventory.ts";
import "../features/item_resolver/shared/serial_cards.ts";
import "../features/movement/shared/movement_settings.ts";
import "../features/phone/shared/pairing_qr.ts";
import "../features/rarity/shared/rarity_settings.ts";
import "../features/report/shared/report.ts";
import "../features/saved_data/shared/saved_data.ts";
import "../features/saved_items/shared/saved_items.ts";
import "../features/serial_tools/shared/serial_tools.ts";
import "../features/travel/shared/travel_favorites.ts";
import "../shared/bridge.ts";
import "../shared/links.ts";
import "../shared/sdk_log.ts";
import "../shared/window.ts";

declare global {
  /** The host's operations; in place before the page's first script. */
  const zorv: ZorvApi;
}
